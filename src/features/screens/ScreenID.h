#pragma once

#include <string_view>

namespace match {

// The screens that fill the stage, one at a time.
struct ScreenID {
  static constexpr std::string_view MAP_TEST_SCREEN = "mapTestScreen", GAME_MAIN_SCREEN = "gameMainScreen",
                                    TAB_SCREEN = "tabScreen", GRULOK_SCREEN = "grulokMapScreen",
                                    EPIC_FIESTA_SCREEN = "epicFiestaMapScreen";
};

}  // namespace match
