// What the pages of the side panel show, and where they lead.

#include <gtest/gtest.h>

#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/boosters/UserBoostersManager.h"
#include "features/map/MapScreen.h"
#include "features/panel/MapSocialPanel.h"
#include "features/panel/SocialPanelEventsTab.h"
#include "features/screens/UIManager.h"
#include "features/store/StoreManager.h"
#include "runtime/controls/List.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

// The game starts in level 1_1 as a member, before the constructor's body runs. So the panel flag
// is set while a level is played, and has to be set before exitGame leads to the map that reads
// it. The flag is static, and each test of this fixture sets it anew.
struct PanelTabs : testing::Test {
  explicit PanelTabs(bool hasPanel = true) {
    GameConfig::SOCIAL_PANEL_ENABLED = hasPanel;
    run.singleton().user()->setUnlockedLevel("3_2");
    run.play({"send exitGame", "wait 2"});
  }
  // Looked up at each call rather than kept, so a test gets the map that is there now. It needs
  // the map to exist: the cast is dereferenced at once.
  MapScreen& map() const {
    return *dynamic_cast<MapScreen*>(run.singleton().uiManager()->rootScreen()->mapScreen());
  }
  SocialPanel& panel() const { return *map().socialPanel().socialPanel(); }
  // The newest stands at the top, and the player's own row among them, below the third.
  static int indexOf(int episode) { return GameConfig::MAX_EPISODES - episode + (episode < 3 ? 1 : 0); }
  // The short wait gives the list a frame to lay out its rows at the new place before rowOf() is
  // asked for one; the result is dereferenced without a check, so the index has to be inside the
  // list.
  const rt::ListRow& scrollToRow(int index) const {
    auto& list = dynamic_cast<rt::List&>(*run.engine->stage->find("map_list"));
    list.scrollToIndex(index);
    run.play({"wait 0.1"});
    return *list.rowOf(index);
  }
  // Taps the middle of the row as a finger would, in coordinates of the stage, which is what
  // bounds(nullptr) gives. The wait afterwards lets the map scroll and the panel or popup close.
  void tapEpisode(int episode) const {
    const rt::Point middle = scrollToRow(indexOf(episode)).bounds(nullptr).centre();
    run.driver->step(rt::join("tap ", middle.x, " ", middle.y));
    run.play({"wait 1"});
  }
  // All texts that are seen below an object, from top to bottom.
  static std::string texts(const rt::DisplayObject& object) {
    // A hidden group hides all its children too, so the search ends here.
    if (!object.isVisible()) return "";
    if (const auto* field = dynamic_cast<const rt::TextField*>(&object)) return field->text() + "|";
    std::string all;
    if (const auto* group = dynamic_cast<const rt::Container*>(&object)) {
      for (int i = 0; i < group->childCount(); ++i) all += texts(*group->childAt(i));
    }
    return all;
  }

  rt::TestFolder folder;
  RunningGame run{folder.path(), "1_1"};
};

// With 20 episodes, indexOf() gives 17 for the third, 19 for the second and 20 for the first; 18
// is left for the player's own row.
TEST_F(PanelTabs, LeadToAnyOpenEpisode) {
  // Won with too few points for a star; the map shows one all the same.
  run.singleton().user()->services().record.winLevel(0, 0, 100, 0);
  run.play({"tap map_button", "wait 0.6"});
  // An episode here has 15 levels with up to three stars each, hence 45. The third begins after 2
  // * 15 levels, so level 3_2 is number 32 in the player's row.
  EXPECT_EQ(texts(scrollToRow(indexOf(3))), "Episode 3|Levels 31 - 45|0 / 45|");
  EXPECT_EQ(texts(scrollToRow(indexOf(3) + 1)), "You|Level 32|");
  EXPECT_EQ(texts(scrollToRow(indexOf(1))), "Episode 1|Levels 1 - 15|1 / 45|");

  const double before = map().scroll().top();
  // This is index 0, the top row. A closed episode leaves the panel open, while an open one
  // scrolls the map and closes it.
  tapEpisode(GameConfig::MAX_EPISODES);
  EXPECT_TRUE(panel().openState()) << "the last episode isn't open yet";
  tapEpisode(2);
  EXPECT_FALSE(panel().openState());
  EXPECT_GT(map().scroll().top(), before) << "the second episode lies below the third";
}

// The quick map in the popup has a list of the same name, "map_list", so tapEpisode() works here
// as it does in the panel.
struct MapWithoutPanel : PanelTabs {
  MapWithoutPanel() : PanelTabs(false) {}
};

TEST_F(MapWithoutPanel, HasItsQuickMapAndSettingsInPopups) {
  const double before = map().scroll().top();
  run.play({"expect generic_settings", "tap map_button", "wait 1"});
  tapEpisode(2);
  EXPECT_EQ(VSPopUpManager::getCurrentPopUp(), nullptr);
  EXPECT_GT(map().scroll().top(), before);
}

TEST_F(PanelTabs, SellWhatTheBagLacks) {
  run.singleton().user()->setLollipops(500);
  // Whichever store the player is led to.
  ModelManager& models = ModelManager::instance();
  ObjectDefDictionary& catalogue = *models.getModel(ModelManager::STORE_CONFIG);
  // Taken before the catalogue is cleared, as it fills the other store now and this one again at
  // the end.
  const rt::Value before = catalogue.objects();
  models.getModel(ModelManager::STORE_CONFIG_NON_PAYERS)->setObjects(before);
  catalogue.clear();
  GameConfig::PAYER_STORE = true;
  // Has to follow the changes to both catalogues and to the flag, so that the store is set up from
  // them.
  run.singleton().storeManager()->init();
  run.bus().dispatchEventWith(NotificationType::BOOSTERS_CHANGE, false, true);
  run.play({"tap inventory_button", "wait 0.6"});
  UserBoostersManager& boosters = *run.singleton().userBoostersManager();
  // Read before the purchase, so the test holds whatever the bag contains at the start.
  const int count = boosters.getBooster("pregame_booster", "generic_bomb_breaker");
  run.play({"tap _boostslot_containerButton", "wait 1", "tap purchase_button", "wait 1"});
  EXPECT_EQ(boosters.getBooster("pregame_booster", "generic_bomb_breaker"), count + 1);
  // The first text of the tab is the amount of the first booster. Two characters are one digit and
  // the separator, so this works for amounts below ten.
  EXPECT_EQ(texts(*panel().openTab()).substr(0, 2), std::to_string(count + 1) + "|");
  // The catalogue belongs to a singleton and the flag is static: both outlive this test and would
  // change the store for the next one.
  catalogue.setObjects(before);
  GameConfig::PAYER_STORE = false;
}

TEST_F(PanelTabs, ListEventsByWhatWaits) {
  using Status = EventRow::Status;
  // The tab is made by hand and laid beside the panel, so the test decides which rows it has
  // instead of the features.
  const auto tab = rt::make<SocialPanelEventsTab>("social_panel_tab_2", "SocialPanelEventsLayout");
  tab->setSocialPanel(&panel());
  tab->addSelfToLayout(*map().socialPanel().parent());
  const std::string nothing = texts(*tab);
  EXPECT_NE(nothing.find("Nothing going on"), std::string::npos) << nothing;

  int taps = 0;
  double left = 3 * 86400;
  const auto row = [&](const char* title, Status status) {
    EventRow made;
    made.titleTextKey = title;
    made.status = status;
    // All rows share `left` by reference, so changing it below moves the time of all of them at
    // once.
    made.getTimeLeft = [&left] { return left; };
    made.onClick = [&taps] { ++taps; };
    return made;
  };
  tab->showRows({row("One", Status::IN_PROGRESS), row("Two", Status::UNCLAIMED),
                 row("Three", Status::NEW_EVENT), row("Four", Status::UNCLAIMED)});
  // The groups come in a fixed order, unclaimed, new, in progress, whatever order the rows came
  // in. Inside a group that order is kept: Two stands before Four.
  EXPECT_EQ(texts(*tab), "Ready for you|Two|3 d|Four|3 d|New|Three|3 d|Going on now|One|3 d|");
  EXPECT_EQ(tab->contentsCount(), 3);
  // Anywhere on the row, also where it counts down.
  run.play({"wait 0.1", "tap button"});
  const rt::Point plate = run.engine->stage->find("timer")->bounds(nullptr).centre();
  run.driver->step(rt::join("tap ", plate.x, " ", plate.y));
  EXPECT_EQ(taps, 2);
  // Three days are 259200 seconds and read "3 d"; one second less is 71 hours, 59 minutes and 59
  // seconds, and the text changes to a clock. The wait of more than a second lets the tab refresh.
  left -= 1;
  run.play({"wait 1.1"});
  EXPECT_EQ(texts(*tab).substr(0, 27), "Ready for you|Two|71:59:59|");
  // When the time is over, the features are asked anew; here there are none.
  left = 0;
  run.play({"wait 1.1"});
  EXPECT_EQ(texts(*tab), nothing);
  // The callbacks refer to locals of this test, while the game lives on in the fixture, so the tab
  // mustn't stay on its stage.
  tab->removeFromParent(true);
}

}  // namespace
}  // namespace match
