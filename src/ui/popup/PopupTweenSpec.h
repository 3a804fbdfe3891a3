#pragma once

#include <functional>
#include <optional>
#include <string_view>

#include "runtime/stage/DisplayObject.h"

namespace match {

// One step of how a popup comes or goes: where an object starts and where it ends. What isn't said stays as
// it is.
struct PopupTweenSpec {
  rt::Ref<rt::DisplayObject> tweenObject;
  double durationSeconds = 0.25;
  double delay = 0;
  std::string_view ease = {};
  std::optional<double> startX = {}, startY = {}, startScaleX = {}, startScaleY = {};
  std::optional<double> endX = {}, endY = {}, endScaleX = {}, endScaleY = {};
  std::function<void()> onComplete = {};
};

}  // namespace match
