#include "runtime/stage/DepthContainer.h"

#include <cmath>

namespace rt {

const Class& DepthContainer::type() {
  static const Class& type =
      Class::define<DepthContainer>("rt.DepthContainer", Container::type())
          .property<&DepthContainer::rotationX, &DepthContainer::setRotationX>("rotationX")
          .property<&DepthContainer::rotationY, &DepthContainer::setRotationY>("rotationY");
  return type;
}
RT_CLASS(DepthContainer)

void DepthContainer::setRotationX(double radians) {
  _rotationX = radians;
  setFlatness(std::cos(_rotationY), std::cos(_rotationX));
}

void DepthContainer::setRotationY(double radians) {
  _rotationY = radians;
  setFlatness(std::cos(_rotationY), std::cos(_rotationX));
}

}  // namespace rt
