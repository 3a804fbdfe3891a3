/*
 * Places a plane from its own offset and the scroll view's content offset, anew when it is added,
 * when one of its values changes and when the view scrolls.
 */
#include "ui/scroll/ParallaxPlane.h"

#include "ui/scroll/ParallaxScrollView.h"

namespace match {

ParallaxPlane::ParallaxPlane(double offsetX, double offsetY, double parallaxCoefficientX,
                             double parallaxCoefficientY)
    : _offset{offsetX, offsetY}, _coefficient{parallaxCoefficientX, parallaxCoefficientY} {
  on("added", *this, [this](rt::Event&) { adjustPlacement(); });
}

void ParallaxPlane::setOffsetX(double x) {
  _offset.x = x;
  adjustPlacement();
}

void ParallaxPlane::setOffsetY(double y) {
  _offset.y = y;
  adjustPlacement();
}

void ParallaxPlane::setParallaxCoefficient(double x, double y) {
  _coefficient = {x, y};
  adjustPlacement();
}

// Sends no event. Under any other parent the content offset counts as zero, so the plane stands at
// _offset.
void ParallaxPlane::adjustPlacement() {
  const auto* view = dynamic_cast<const ParallaxScrollView*>(parent());
  adjustPlacement(view ? view->getContentOffset() : rt::Point());
}

void ParallaxPlane::adjustPlacement(rt::Point contentOffset, bool notify) {
  const rt::Point before{x(), y()};
  // With offset 100, coefficient 0.5 and content offset 40 it stands at 100 - 20 = 80.
  setPosition(_offset.x - _coefficient.x * contentOffset.x, _offset.y - _coefficient.y * contentOffset.y);
  if (notify)
    dispatchEventWith("parallax", false, rt::Value::object({{"dx", x() - before.x}, {"dy", y() - before.y}}));
}

}  // namespace match
