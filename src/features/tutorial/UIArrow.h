#pragma once

#include "runtime/core/Value.h"
#include "runtime/stage/Container.h"

namespace match {

// Points to the right, and moves to and fro. Who places it turns it.
class UIArrow : public rt::Container {
 public:
  enum class Orientation : uint8_t {
    PARALLEL,      // moves along the way that it points
    PERPENDICULAR  // moves across it
  };

  // How far it moves, and for how many seconds one way. `tweenDistance` and `tweenDuration` say otherwise.
  UIArrow(const rt::Value& data, Orientation orientation, double distance, double duration);
};

}  // namespace match
