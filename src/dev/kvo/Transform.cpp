/*
 * Takes a matrix apart into position, scales and angles, and compares the results with a small
 * tolerance.
 */
#include "dev/kvo/Transform.h"

#include <cmath>
#include <numbers>

namespace match::kvo {
namespace {

bool isEqual(double one, double other) {
  return std::abs(one - other) < 0.0001;
}

double angle(double tangent) {
  const double radians = std::atan(tangent);
  // Zero divided by zero has no angle and counts as 0; other divisions by zero give a quarter
  // turn.
  return std::isnan(radians) ? 0 : radians;
}

// The one that doesn't divide by almost nothing.
double scaleOf(double skew, double along, double across) {
  const bool isFlat = std::abs(skew) < std::numbers::pi / 4;
  return isFlat ? along / std::cos(skew) : across / std::sin(skew);
}

}  // namespace

Transform Transform::fromMatrix(const rt::Matrix& matrix) {
  Transform transform{.x = matrix.tx, .y = matrix.ty};
  transform.skewX = angle(-matrix.c / matrix.d);
  transform.skewY = angle(matrix.b / matrix.a);
  transform.scaleX = scaleOf(transform.skewY, matrix.a, matrix.b);
  transform.scaleY = scaleOf(transform.skewX, matrix.d, -matrix.c);
  // Equal skews are a rotation. A quarter turn (a 0, b 1, c -1, d 0) gives half of pi for both,
  // and scales of 1. A half turn comes out as two scales of -1 instead, because the arctangent
  // can't tell it from none.
  if (isEqual(transform.skewX, transform.skewY)) {
    transform.rotation = transform.skewX;
    transform.skewX = transform.skewY = 0;
  }
  return transform;
}

bool Transform::isScaled() const {
  return !isEqual(scaleX, 1) || !isEqual(scaleY, 1);
}

bool Transform::isRotated() const {
  return !isEqual(rotation, 0);
}

bool Transform::isSkewed() const {
  return !isEqual(skewX, 0) || !isEqual(skewY, 0);
}

}  // namespace match::kvo
