#pragma once

#include <optional>
#include <string_view>

#include "model/types/Direction.h"
#include "runtime/core/EventDispatcher.h"
#include "runtime/stage/DisplayObject.h"

namespace match {

// A gesture as the finger made it; the data of the events "swipe" and "tap". Points are those of the stage.
struct GestureEvent : rt::Object {
  static constexpr std::string_view SWIPE = "swipe";
  static constexpr std::string_view TAP = "tap";

  static const GestureEvent& of(const rt::Event& event) { return *event.data().instance<GestureEvent>(); }

  // Under the finger when it came down.
  rt::Weak<rt::DisplayObject> beginTarget;
  std::optional<rt::Point> beginPoint, endPoint;
  Direction swipeDirection = Direction::NONE;
};

}  // namespace match
