// A game without points, as a player sees it: the stars before a level, over its board and at its end.

#include <gtest/gtest.h>

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "controller/GameController.h"
#include "features/level/panel/InGameGUIElement.h"
#include "features/level/popups/LevelCompletedPopup.h"
#include "features/level/popups/LevelFailedPopup.h"
#include "features/level/popups/PlayLevelPopup.h"
#include "features/profile/User.h"
#include "features/screens/UIManager.h"
#include "features/stars/ScoreRemovalIntroPopup.h"
#include "model/MatchManager.h"
#include "model/level/LevelDictionary.h"
#include "model/level/LevelLoader.h"
#include "runtime/engine/Driver.h"
#include "support/Complaints.h"
#include "support/TestFolder.h"

namespace match {
namespace {

// The tests show real popups and level panels on a simulated engine and read from the stage which
// stars and signs are visible. lose() and win() write attempts into the player's record, from
// which the screens take what to show. The driver lets time pass and taps, and seen() turns the
// visible names into one string to compare. The flag for a game without points is global, so it
// holds from the constructor to the destructor.
struct StarsOnScreen : testing::Test {
  StarsOnScreen() {
    GameConfig::SCORE_REMOVAL_ENABLED = true;
    singleton.load({"common", "popup", "game", "game_banner", "game_ravell", "particle", "title_screen"},
                   *engine.stage, [] {});
    // The callback of load() does nothing, so this wait is what gives the loading its time before
    // init().
    driver.wait(0.5);
    singleton.init(*engine.stage);
    // What the popups say is only to be heard, not followed.
    singleton.uiManager()->dispose();
    LevelLoader::loadDefaultByEpisode(1);
    LevelLoader::loadLevel(1, 1);
    EXPECT_TRUE(board().loadLevel(*LevelDictionary::find("1_1")));
  }
  ~StarsOnScreen() override { GameConfig::SCORE_REMOVAL_ENABLED = false; }
  Board& board() const { return singleton.gameController()->board(); }
  const GSUser& record() const { return *singleton.gsUser(); }
  void lose() {
    record().startLevel(0);
    record().loseLevel(0, 0, 0);
  }
  void win() {
    record().startLevel(0);
    record().winLevel(0, 0, 100, 1);
  }
  // An object counts as seen if it and all its parents up to the stage are visible. The loop ends
  // with null when the name isn't found or the object doesn't hang on the stage, and that null
  // becomes false.
  bool isSeen(std::string_view name) const {
    const rt::DisplayObject* object = engine.stage->find(name);
    for (; object && object != engine.stage.get(); object = object->parent())
      if (!object->isVisible()) return false;
    return object;
  }
  // Those of the names that are seen.
  std::string seen(std::initializer_list<std::string_view> names) const {
    // The names come in the order in which they were asked for, each with a space behind it, so
    // the expected strings depend on that order.
    std::string all;
    for (const std::string_view name : names) {
      if (isSeen(name)) all += std::string(name) + ' ';
    }
    return all;
  }

  // Each of these uses some of those above it: the engine the folder, the singleton the engine,
  // the driver both. The order also makes them end in reverse.
  rt::TestFolder folder;
  rt::Complaints complaints;
  rt::Engine engine{{.places = {.data = folder.path()}, .isSimulated = true}};
  Singleton singleton{engine};
  rt::Driver driver{engine, singleton.bus()};
};

TEST_F(StarsOnScreen, ThePlayPopupTellsWhatIsStillToBeWon) {
  const auto popup = rt::make<PlayLevelPopup>();
  // The same popup is opened again each time, so it has to read the record at every opening and
  // undo what it showed before.
  const auto shown = [&] {
    popup->displayPopUp();
    driver.wait(1);
    const std::string stars =
        seen({"_playLevelProgressStar0", "_playLevelProgressStar1", "_playLevelProgressStar2",
              "_playLevelBrokenStar1", "_playLevelBrokenStar2", "_ftwStars", "_ftwButton", "_stwButton"});
    popup->closePopUp([] {});
    driver.wait(1);
    return stars;
  };
  EXPECT_EQ(shown(), "_ftwButton ");
  lose();
  // The first loss breaks the third star and offers the sign for the second try; the next loss
  // breaks the second star too, and no sign is left. The win at the third try then fills only the
  // first.
  EXPECT_EQ(shown(), "_playLevelBrokenStar2 _stwButton ");
  lose();
  EXPECT_EQ(shown(), "_playLevelBrokenStar1 _playLevelBrokenStar2 ");
  win();
  EXPECT_EQ(shown(), "_playLevelProgressStar0 _playLevelBrokenStar1 _playLevelBrokenStar2 ");
}

// A lesson of the level comes before those that wait for the popup.
TEST_F(StarsOnScreen, WhoeverOpensThePlayPopupActsFirst) {
  // Both the popup's own callback and the bus write here, so the string shows their order.
  std::string heard;
  singleton.bus().on(NotificationType::PLAY_LEVEL_POPUP_DISPLAY_COMPLETE, *engine.stage,
                     [&](rt::Event&) { heard += "complete "; });
  const auto popup = rt::make<PlayLevelPopup>();
  popup->displayPopUp([&] { heard += "action "; });
  driver.wait(1);
  EXPECT_EQ(heard, "action complete ");
  popup->closePopUp([] {});
  driver.wait(1);
}

TEST_F(StarsOnScreen, TheSignOfTheTryExplainsTheStars) {
  const auto popup = rt::make<PlayLevelPopup>();
  popup->displayPopUp();
  driver.wait(1);
  driver.step("tap _ftwButton");
  driver.wait(1);
  // The explanation lies on top of the play popup. A tap beside it closes only the explanation,
  // and the popup below is the current one again.
  EXPECT_EQ(VSPopUpManager::getCurrentPopUp()->getPopupName(), "ScoreRemovalShortReminderPopup");
  driver.step("tap 30 30");
  driver.wait(1);
  EXPECT_EQ(VSPopUpManager::getCurrentPopUp(), popup.get());
  driver.step("tap _playButton");
  driver.wait(1);
  EXPECT_FALSE(popup->isOpen());
}

TEST_F(StarsOnScreen, AWinAtTheFirstTryBringsThree) {
  const auto ending = [&] {
    const auto popup = rt::make<LevelCompletedPopup>();
    // The stars are filled by animate(), which begins only when the popup is on screen. The two
    // seconds leave time for both.
    popup->displayPopUp([&] { popup->animate(); });
    driver.wait(2);
    const std::string stars =
        seen({"_starFilled0", "_starFilled1", "_starFilled2", "_ftw", "_stw", "_completeIcon"});
    driver.step("tap _nextButton");
    driver.wait(1);
    return stars;
  };
  EXPECT_EQ(ending(), "_starFilled0 _completeIcon ") << "nobody has written it down";
  win();
  EXPECT_EQ(ending(), "_starFilled0 _starFilled1 _starFilled2 _ftw ");
}

TEST_F(StarsOnScreen, ALossSaysThatTheSecondTryStillBringsTwo) {
  const auto loss = [&](int moves) {
    // 0 leaves the board's moves as they are. That is why loss(0) comes first: the board is
    // shared, and a number set once would stay for the later calls.
    if (moves > 0) board().rules().setMove(moves);
    const auto popup = rt::make<LevelFailedPopup>();
    popup->displayPopUp();
    driver.wait(1);
    const std::string sign = seen({"_stw"});
    driver.step("tap _levelFailedButton");
    driver.wait(1);
    return sign;
  };
  lose();
  EXPECT_EQ(loss(0), "") << "left before the first move";
  EXPECT_EQ(loss(3), "_stw ");
  lose();
  // After two losses the next try brings one star, so there are no two to promise.
  EXPECT_EQ(loss(3), "");
}

TEST_F(StarsOnScreen, TheBullTakesAStarAndMoreMovesBringItBack) {
  // Lists the visible children of the two groups as "group:child ". A hidden group gives nothing,
  // even if its children are marked visible.
  const auto badge = [&](const rt::Ref<LevelPanel>& panel) {
    std::string shown;
    for (const char* group : {"_won", "_plusMoves"}) {
      const auto& holder = dynamic_cast<rt::Container&>(*panel->find(group));
      for (int i = 0; i < holder.childCount(); ++i) {
        if (holder.isVisible() && holder.childAt(i)->isVisible())
          shown += rt::join(group, ":", holder.childAt(i)->name(), " ");
      }
    }
    return shown;
  };
  const auto panel = [&] {
    // Names are looked up on the whole stage, so an old panel has to go, or isSeen("_bull") might
    // find its bull.
    engine.stage->removeChildren(0, -1, true);
    const rt::Ref<LevelPanel> made = LevelPanel::create(board());
    engine.stage->addChild(made);
    made->update();
    return made;
  };
  EXPECT_EQ(badge(panel()), "_won:ftw ");
  lose();
  const rt::Ref<LevelPanel> second = panel();
  EXPECT_EQ(badge(second), "_won:stw ");
  // The attempt is counted when it begins, and is still the same one.
  record().startLevel(0);
  auto& stars = dynamic_cast<InGameGUIElement&>(*second);
  EXPECT_TRUE(stars.hasStarToLose());
  // The attempt is the second, with two stars at stake. The bull comes for the star, and buying
  // moves with KEEP_PLAYING_2 sends it off and shows the same two-star sign in the other group.
  stars.playBullAnimation();
  EXPECT_TRUE(isSeen("_bull"));
  driver.wait(1.5);
  singleton.bus().dispatchEventWith(NotificationType::KEEP_PLAYING_2);
  EXPECT_EQ(badge(second), "_plusMoves:stw ");
  EXPECT_FALSE(isSeen("_bull"));
  // Ends the attempt begun above. lose() would begin another one first.
  record().loseLevel(0, 0, 0);
  const rt::Ref<LevelPanel> third = panel();
  EXPECT_EQ(badge(third), "_won:others ");
  EXPECT_FALSE(dynamic_cast<InGameGUIElement&>(*third).hasStarToLose());
}

TEST_F(StarsOnScreen, RavellTellsItOnce) {
  // The first call shows the popup and says so. The second returns false and must not disturb the
  // one that is open.
  ASSERT_TRUE(ScoreRemovalIntroPopup::popupFlowShow());
  EXPECT_FALSE(ScoreRemovalIntroPopup::popupFlowShow());
  for (const char* step : {"step0", "step1", "step2", "step3"}) {
    // A step is on screen after 0.65 seconds but doesn't yet listen: the first tap changes
    // nothing, and the one 0.8 seconds later leads on. After the fourth step the popup closes.
    driver.wait(0.65);
    EXPECT_TRUE(isSeen(step));
    driver.step("tap _nextStep");
    EXPECT_TRUE(isSeen(step)) << "too early";
    driver.wait(0.8);
    driver.step("tap _nextStep");
  }
  driver.wait(1);
  EXPECT_EQ(VSPopUpManager::getCurrentPopUp(), nullptr);
}

}  // namespace
}  // namespace match
