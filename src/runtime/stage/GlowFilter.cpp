/*
 * Lays 36 shifted, faint white copies of an object over each other, twelve to a ring, so that they
 * blur into a soft glow.
 */
#include "runtime/stage/GlowFilter.h"

#include <cmath>
#include <numbers>

#include "runtime/stage/DisplayObject.h"

namespace rt {
namespace {

constexpr ColorMatrix WHITE{{0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0, 1}};
// White shadows around the object, the widest ring first.
constexpr struct { double radius, alpha; } RINGS[] = {{9, 0.05}, {6, 0.1}, {3, 0.2}};
constexpr int SHADOWS = 12;

}  // namespace

void GlowFilter::shine(DisplayObject& object, Painter& painter) const {
  painter.beginFilter(WHITE);
  for (const auto& ring : RINGS) {
    for (int i = 0; i < SHADOWS; ++i) {
      const double angle = 2 * std::numbers::pi * i / SHADOWS;
      painter.push({1, 0, 0, 1, ring.radius * std::cos(angle), ring.radius * std::sin(angle)}, ring.alpha);
      // Not drawInto(), which would add the object's own matrix and alpha to those of the ring.
      object.draw(painter);
      painter.pop();
    }
  }
  painter.endFilter();
}

}  // namespace rt
