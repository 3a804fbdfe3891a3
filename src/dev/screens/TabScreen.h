#pragma once

#include "features/screens/BaseUiScreen.h"
#include "runtime/controls/Label.h"
#include "runtime/controls/ScreenNavigator.h"
#include "runtime/stage/Quad.h"
#include "ui/workbench/TabBar.h"

namespace match {

// The developers' screens, one tab each, and a tab that leads back to the map. A screen is known by the name
// of its class; a tab whose class isn't in the game is left out.
//
// Whoever wants one of them runs the operation "open" with its id: from anywhere, also from a level.
class TabScreen : public BaseUiScreen {
 public:
  static constexpr std::string_view SETTING_SCREEN = "settingScreen", MAP_TEST_SCREEN = "mapTestScreen",
                                    MAP_EDITOR_SCREEN = "mapEditorScreen";
  // In their order.
  static constexpr std::string_view TAB_SCREEN_IDS[] = {SETTING_SCREEN, MAP_TEST_SCREEN, MAP_EDITOR_SCREEN};
  // The tab that it opens with, for the whole run.
  static inline std::string defaultScreen{SETTING_SCREEN};

  TabScreen();
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  static void open(std::string_view id);

  // Goes to the default tab.
  void updateScreen();

 protected:
  void draw() override;

 private:
  void onSelect();
  void show(std::string_view id);

  std::vector<std::string_view> _ids;
  rt::Ref<rt::Quad> _background;
  rt::Ref<rt::Label> _header = rt::make<rt::Label>();
  rt::Ref<TabBar> _tabs;
  rt::Ref<rt::ScreenNavigator> _navigator = rt::make<rt::ScreenNavigator>();
};

}  // namespace match
