#pragma once

#include "runtime/stage/Container.h"

namespace rt {

// A container that can turn out of the plane of the picture, about its upright and its level axis. It looks
// flatter then, and mirrored once it shows its back.
class DepthContainer : public Container {
 public:
  static const Class& type();
  const Class& classInfo() const override { return type(); }

  double rotationX() const { return _rotationX; }
  double rotationY() const { return _rotationY; }
  void setRotationX(double radians);
  void setRotationY(double radians);

 private:
  double _rotationX = 0, _rotationY = 0;
};

}  // namespace rt
