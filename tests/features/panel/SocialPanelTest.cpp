// The drawer at the edge of the map, with a finger on the screen.

#include <gtest/gtest.h>

#include "features/map/MapScreen.h"
#include "features/panel/MapSocialPanel.h"
#include "features/panel/SocialPanelButton.h"
#include "features/panel/SocialPanelTab.h"
#include "features/screens/UIManager.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

// The level is left in the constructor, so the tests begin on the map with its first two episodes
// reachable.
struct SidePanel : testing::Test {
  SidePanel() {
    run.singleton().user()->setUnlockedLevel("2_1");
    run.play({"send exitGame", "wait 2"});
  }
  void play(std::initializer_list<std::string> steps) const { run.play(steps); }
  // Asked for anew each time, because a resize or an update can build another panel and a kept
  // reference would then point to the old one.
  SocialPanel& panel() const {
    return *dynamic_cast<MapScreen*>(run.singleton().uiManager()->rootScreen()->mapScreen())
                ->socialPanel()
                .socialPanel();
  }
  // An empty name stands for a closed drawer, which lets the tables below compare one string.
  std::string open() const { return panel().openTab() ? panel().openTab()->nameKey() : ""; }

  rt::TestFolder folder;
  RunningGame run{folder.path(), "1_1"};
};

TEST_F(SidePanel, OpensAndClosesUnderAFinger) {
  int opened = 0;
  run.bus().on(NotificationType::SOCIAL_PANEL_OPEN, *run.app, [&](rt::Event&) { ++opened; });
  // The steps build on each other: each starts from what the one before has left. An empty tab
  // means that the drawer is closed afterwards, so a second tap on the same button closes it and a
  // tap on another button switches.
  const struct {
    const char* step;
    const char* tab;
  } steps[] = {{"tap map_button", "quickmap_title"},
               {"tap inventory_button", "inventory_title"},
               {"tap 370 110", "inventory_title"},  // the paper between its things
               {"tap inventory_button", ""},
               {"tap inventory_button", "inventory_title"},
               {"tap 320 20", ""},
               {"tap map_button", "quickmap_title"},
               {"key BACK", ""},
               {"tap map_button", "quickmap_title"},
               {"send closePopups", ""}};  // a tutorial wants the map
  for (const auto& each : steps) {
    play({each.step, "wait 0.6"});
    EXPECT_EQ(open(), each.tab) << each.step;
    // The first character of an empty string is 0, so this asks for an open panel just where a tab
    // is named.
    EXPECT_EQ(panel().openState(), *each.tab != 0) << each.step;
    EXPECT_EQ(VSPopUpManager::getCurrentPopUp(), nullptr) << each.step;
  }
  // Counted are the steps that open a closed drawer: the first, fifth, seventh and ninth.
  // Switching from the map to the inventory in the second isn't an opening.
  EXPECT_EQ(opened, 4);
  // With nothing left to close, the key asks whether to leave.
  play({"key BACK", "wait 0.6"});
  EXPECT_NE(VSPopUpManager::getCurrentPopUp(), nullptr);
}

TEST_F(SidePanel, StaysOpenWhenItIsBuiltAnew) {
  // The taps come 0.1 seconds apart, sooner than the 0.6 that other steps wait. Open, closed,
  // open: an odd number has to end open.
  play({"tap map_button", "wait 0.1", "tap map_button", "wait 0.1", "tap map_button", "wait 0.6"});
  EXPECT_EQ(open(), "quickmap_title") << "a hasty finger";
  play({"resize 768 1024", "wait 1"});
  EXPECT_EQ(open(), "quickmap_title");
  play({"send updateSocialPanel", "wait 1"});
  EXPECT_EQ(open(), "quickmap_title");
  // The dark closes it, once.
  play({"tap 30 940", "wait 0.6"});
  EXPECT_EQ(open(), "");
  play({"send requestStartGame", "wait 1", "expect _playButton"});
}

TEST_F(SidePanel, HasAllItsButtonsInAWideWindow) {
  play({"resize 1280 720", "wait 1"});
  // The bounds are those on the stage, so they can be compared with its height; in a low, wide
  // window the column of buttons could otherwise run out below.
  const rt::Rect last = panel().getTabButton("settings")->bounds(nullptr);
  EXPECT_LE(last.bottom(), run.engine->stage->stageHeight());
  play({"tap settings_button", "wait 0.6"});
  EXPECT_EQ(open(), "settings_title");
}

TEST_F(SidePanel, TellsHowMuchWaits) {
  SocialPanelButton& button = *panel().getTabButton("map");
  // Sets the amount and then reads what the button shows, joining the text fields among its direct
  // children. Without a number the result is empty.
  const auto badge = [&](int amount) {
    button.notifyButton(amount);
    std::string text;
    for (int i = 0; i < button.childCount(); ++i) {
      const auto* number = dynamic_cast<rt::TextField*>(button.childAt(i));
      if (number) text += number->text();
    }
    return text;
  };
  EXPECT_EQ(badge(7), "7");
  EXPECT_EQ(badge(99), "99");
  // 99 is the last amount shown as it is; from 100 on it reads "99+", which keeps the badge short.
  EXPECT_EQ(badge(100), "99+");
  EXPECT_EQ(badge(0), "");
}

}  // namespace
}  // namespace match
