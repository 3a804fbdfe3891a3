#pragma once

#include <vector>

#include "runtime/core/Geometry.h"

namespace rt {

// A way through the plane that is walked at an even pace.
class Path {
 public:
  // A smooth curve that passes through all points, from the first to the last.
  static Path through(std::vector<Point> points);
  // An arc from start to end, bent towards `control`, which lies off it.
  static Path bent(Point start, Point control, Point end);

  // Where one is after that part of the way. Below 0 and above 1 the way goes on straight.
  Point at(double part) const;
  double length() const { return _lengths.empty() ? 0 : _lengths.back(); }

 private:
  void add(Point point);

  // The curve as short straight pieces, and how far it is to the end of each.
  std::vector<Point> _points;
  std::vector<double> _lengths;
};

}  // namespace rt
