#pragma once

#include <string_view>

#include "runtime/stage/DisplayObject.h"

namespace match {

// What developers have over a screen. It lies in a higher storey, or not in the game at all, so it's found by
// the name of its class.
struct DevTools {
  static constexpr std::string_view MAP_PANEL = "DevScreenPanel", LEVEL_MENU = "GameScreenDevHUD",
                                    ERROR_CONSOLE = "SceneDebug";

  // None where the game has no such tool.
  static rt::Ref<rt::DisplayObject> create(std::string_view className, const rt::Value::List& arguments = {});
};

}  // namespace match
