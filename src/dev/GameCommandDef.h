#pragma once

#include <string_view>

namespace match {

// What developers can tell the running game; see GameCommandController.
struct GameCommandDef {
  static constexpr std::string_view SAVE = "save";
  static constexpr std::string_view LOAD = "load";
  static constexpr std::string_view DESTROY_CONTEXT = "destroy_context";
  static constexpr std::string_view SET_UNLOCKED_LEVEL = "set_unlocked_level";
  static constexpr std::string_view REMINDERS = "reminders";
};

}  // namespace match
