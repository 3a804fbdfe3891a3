#pragma once

#include <string>
#include <vector>

#include "runtime/core/Geometry.h"

namespace map {

// A smooth line through a few points, measured by the way that one walks on it.
class Road {
 public:
  explicit Road(const std::vector<rt::Point>& points);

  double length() const { return _walked.back(); }
  rt::Point at(double way) const;
  // At a right angle to the road, to the right of who walks there.
  rt::Point beside(double way, double distance) const;
  // Of any point to the nearest of the road.
  double distance(rt::Point point) const;
  // As SVG draws it.
  const std::string& path() const { return _path; }

 private:
  std::vector<rt::Point> _points;
  std::vector<double> _walked;
  std::string _path;
};

}  // namespace map
