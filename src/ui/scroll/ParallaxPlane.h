#pragma once

#include "runtime/stage/Container.h"

namespace match {

// Something that passes slower, or faster, than the content of the ParallaxScrollView that it stands in: it
// moves that part of the way, 0 to stand still, 1 to go along. Sends "parallax" with `dx` and `dy` whenever
// the view has moved it.
class ParallaxPlane : public rt::Container {
 public:
  // The first two are its place while the view is at its start.
  ParallaxPlane(double offsetX, double offsetY, double parallaxCoefficientX, double parallaxCoefficientY);

  double offsetX() const { return _offset.x; }
  double offsetY() const { return _offset.y; }
  void setOffsetX(double x);
  void setOffsetY(double y);
  rt::Point parallaxCoefficient() const { return _coefficient; }
  void setParallaxCoefficient(double x, double y);

  void adjustPlacement(rt::Point contentOffset, bool notify = false);

 private:
  void adjustPlacement();

  rt::Point _offset, _coefficient;
};

}  // namespace match
