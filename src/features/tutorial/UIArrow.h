#pragma once

#include "runtime/core/Value.h"
#include "runtime/stage/Container.h"
#include "runtime/stage/Image.h"

namespace match {

// A hand that shows what to do. Its finger's tip is its origin; it points up and to the left, as a thumb from
// the right would.
class UIArrow : public rt::Container {
 public:
  enum class Orientation : uint8_t {
    PARALLEL,      // taps
    PERPENDICULAR  // waves to and fro across its finger
  };
  // How far the hand reaches from its tip, down and to the right.
  static constexpr double REACH = 110;

  // How far it moves, and for how long one way. `tweenDistance` and `tweenDuration` say otherwise.
  UIArrow(const rt::Value& data, Orientation orientation, double distance, double duration);

  // Draws a way from where it stands, over and over.
  void drag(rt::Point by);

 private:
  void swing(rt::Point by);

  rt::Ref<rt::Image> _hand;
  double _duration;
};

}  // namespace match
