#pragma once

#include "runtime/stage/DisplayObject.h"

namespace match::kvo {

// What a matrix does, told as place, scale, skew and rotation. Angles are in radians.
struct Transform {
  static Transform fromMatrix(const rt::Matrix& matrix);
  static Transform fromObject(const rt::DisplayObject& object) { return fromMatrix(object.matrix()); }

  bool isScaled() const;
  bool isRotated() const;
  bool isSkewed() const;

  double x = 0, y = 0, scaleX = 1, scaleY = 1, skewX = 0, skewY = 0, rotation = 0;
};

}  // namespace match::kvo
