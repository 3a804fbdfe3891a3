// The banner before a level and the popups after it: each is left by every road, and the game hears the right
// things in the right order.

#include <gtest/gtest.h>

#include "app/NotificationType.h"
#include "controller/GameController.h"
#include "features/level/popups/LevelCompletedPopup.h"
#include "features/level/popups/LevelFailedPopup.h"
#include "features/level/popups/LevelStartSlider.h"
#include "features/profile/User.h"
#include "features/screens/UIManager.h"
#include "features/social/SocialManager.h"
#include "model/MatchManager.h"
#include "model/level/LevelDictionary.h"
#include "model/level/LevelLoader.h"
#include "runtime/engine/Driver.h"
#include "support/Complaints.h"
#include "support/TestFolder.h"

namespace match {
namespace {

const std::string BACK = "the back key";

template <class Popup>
struct Torn : Popup {
  rt::Ref<INextToHighScore> makeMainElement() override { throw std::runtime_error("a torn layout"); }
};

struct LevelPopups : testing::Test {
  LevelPopups() {
    singleton.load({"common", "popup", "game", "game_banner", "particle", "title_screen"}, *engine.stage,
                   [] {});
    driver.wait(0.5);
    singleton.init(*engine.stage);
    // What the popups say is only to be heard, not followed.
    singleton.uiManager()->dispose();
    LevelLoader::loadDefaultByEpisode(1);
    LevelLoader::loadLevel(1, 1);
    EXPECT_TRUE(board().loadLevel(*LevelDictionary::find("1_1")));
    for (const NotificationType::Name event :
         {NotificationType::NEXT_LEVEL, NotificationType::EXIT_GAME, NotificationType::COMPLETE_DISMISS,
          NotificationType::REPLAY_GAME, NotificationType::START_GAME_MUSIC,
          NotificationType::DISPATCH_PREGAME_BONUS, NotificationType::START_GAME_SLIDER_END,
          NotificationType::SUMMARY_CLAIM_REWARD}) {
      singleton.bus().on(event, *engine.stage, [this, event](rt::Event& sent) {
        heard += std::string(event) + sent.data().text() + " ";
      });
    }
  }
  Board& board() const { return singleton.gameController()->board(); }
  GameQuestions& questions() { return singleton.questions(); }
  bool isSeen(const char* name) {
    const rt::DisplayObject* object = engine.stage->find(name);
    return object && object->isVisible() && object->alpha() == 1 && std::abs(object->scaleX() - 1.25) < 0.001;
  }
  std::string starsSeen() {
    std::string seen;
    for (const char* star : {"_starFilled0", "_starFilled1", "_starFilled2"})
      seen += isSeen(star) ? '*' : '-';
    return seen;
  }
  std::string scoreSeen() {
    const auto* text = dynamic_cast<const rt::TextField*>(engine.stage->find("_bodyLabelUpper"));
    return text ? text->text() : "";
  }
  // What was sent from one popup's opening until long after its end.
  std::string after(const std::string& step) {
    heard.clear();
    if (step == BACK)
      VSPopUpManager::getCurrentPopUp()->nativeBackButtonClosePopup();
    else
      driver.step(step);
    driver.wait(1);
    EXPECT_EQ(VSPopUpManager::getCurrentPopUp(), nullptr) << step;
    EXPECT_FALSE(engine.stage->find("_starFilled0")) << step;
    return heard;
  }

  rt::TestFolder folder;
  rt::Complaints complaints;
  rt::Engine engine{{.places = {.data = folder.path()}, .isSimulated = true}};
  Singleton singleton{engine};
  rt::Driver driver{engine, singleton.bus()};
  std::string heard;
};

TEST_F(LevelPopups, AWinShowsItsStarsOneByOneAndATouchAllAtOnce) {
  const auto popup = rt::make<LevelCompletedPopup>();
  const std::vector<int> scores = board().level()->scores;
  const struct {
    int score;
    const char* stars;
  } cases[] = {{scores[0] - 1, "*--"}, {scores[1], "**-"}, {scores[2], "***"}};
  for (const auto& [score, stars] : cases) {
    board().rules().setScore(score);
    popup->displayPopUp([&] { popup->animate(); });
    driver.wait(0.2);
    EXPECT_EQ(starsSeen(), "---") << "the popup comes in";
    driver.wait(2);
    EXPECT_EQ(starsSeen(), stars) << score;
    EXPECT_NE(scoreSeen().find(std::to_string(score)), std::string::npos) << scoreSeen();
    driver.step("resize 768 1024");
    driver.wait(0.1);
    EXPECT_EQ(starsSeen(), stars) << "another size";
    after("tap _nextButton");

    popup->displayPopUp([&] { popup->animate(); });
    driver.wait(0.3);
    driver.step("tap 20 20");
    EXPECT_NE(scoreSeen().find(std::to_string(score)), std::string::npos) << scoreSeen();
    driver.wait(0.5);
    EXPECT_EQ(starsSeen(), stars) << "a touch";
    after(BACK);
  }
  // Nothing comes after somebody who doesn't wait.
  popup->displayPopUp([&] { popup->animate(); });
  driver.wait(0.7);
  after("tap _nextButton");
}

TEST_F(LevelPopups, EveryRoadOutOfAWonLevel) {
  const auto popup = rt::make<LevelCompletedPopup>();
  bool hasRewards = false;
  questions().hasSummaryRewards.answer(*popup, [&] { return hasRewards; });
  const char* exit = "completeDismiss exitGame summaryClaimRewardexitGame ";
  const struct {
    const char *step, *heard, *withRewards;
  } cases[] = {
      {"tap _nextButton", "nextLevel ", "nextLevel summaryClaimRewardnextLevel "},
      {"tap _exitButton", "exitGame completeDismiss ", exit},
      {BACK.c_str(), "exitGame completeDismiss ", exit},
      {"send closePopups", "exitGame completeDismiss ", exit},
  };
  for (const auto& road : cases) {
    for (const bool rewards : {false, true}) {
      hasRewards = rewards;
      popup->displayPopUp([&] { popup->animate(); });
      driver.wait(1);
      EXPECT_FALSE(engine.stage->find("_shareButton")) << "nobody to share it with";
      EXPECT_EQ(after(road.step), rewards ? road.withRewards : road.heard) << road.step;
    }
  }
  // Back on the map, the new level is the chosen one.
  singleton.user()->unlockAfterWin();
  popup->displayPopUp();
  driver.wait(1);
  hasRewards = false;
  after("tap _exitButton");
  EXPECT_EQ(singleton.user()->currentLevel(), "1_2");

  // Friends hear of it.
  std::string shared;
  questions().isSocialConnected.answer(*SocialManager::current(), [] { return true; });
  questions().share.answer(*popup, [&](std::string_view type, const rt::Value& what) {
    shared = std::string(type) + rt::writeJson(what);
  });
  singleton.user()->setUserAge(30);
  popup->displayPopUp();
  driver.wait(1);
  EXPECT_EQ(after("tap _shareButton"), "nextLevel ");
  EXPECT_EQ(shared, R"(completeLevel{"level_num":1,"stars":1})");
  singleton.setNetworkAvailable(false);
  hasRewards = true;
  popup->displayPopUp();
  driver.wait(1);
  driver.step("tap _shareButton");
  driver.wait(1);
  EXPECT_EQ(after(BACK), "nextLevel summaryClaimRewardnextLevel ") << "the network is gone";
}

TEST_F(LevelPopups, EveryRoadOutOfALostLevel) {
  const auto popup = rt::make<LevelFailedPopup>();
  std::string trigger;
  bool hasStreak = false;
  questions().registerCrmTrigger.answer(*popup, [&](std::string_view name) { trigger = name; });
  questions().isStreakEventActive.answer(*popup, [&] { return hasStreak; });
  questions().isStreakActive.answer(*popup, [] { return true; });
  GameConfig::STREAKS_ENABLED = true;
  const struct {
    const char *step, *heard, *trigger;
    bool hasStreak = false;
  } cases[] = {
      {"tap _levelFailedButton", "replayGame ", ""},
      {"tap _levelFailedButton", "exitGame ", "failed_level_0", true},
      {"tap generic_exit", "exitGame ", "failed_level_0"},
      {BACK.c_str(), "exitGame ", "failed_level_0"},
  };
  for (const auto& road : cases) {
    trigger.clear();
    hasStreak = road.hasStreak;
    popup->displayPopUp();
    driver.wait(1);
    EXPECT_EQ(after(road.step), road.heard) << road.step;
    EXPECT_EQ(trigger, road.trigger) << road.step;
  }
  GameConfig::STREAKS_ENABLED = false;
}

// Or else the player would sit before a finished board for ever.
TEST_F(LevelPopups, APopupThatCantBeShownStillLeadsOutOfTheLevel) {
  const std::pair<rt::Ref<BaseGamePopup>, const char*> popups[] = {
      {rt::make<Torn<LevelCompletedPopup>>(), "exitGame completeDismiss "},
      {rt::make<Torn<LevelFailedPopup>>(), "exitGame "}};
  for (const auto& [popup, way] : popups) {
    heard.clear();
    popup->displayPopUp();
    driver.wait(1);
    EXPECT_EQ(heard, way);
    EXPECT_FALSE(engine.pausable.isPaused());
  }
  EXPECT_NE(complaints.find("a torn layout"), std::string::npos);
}

TEST_F(LevelPopups, TheBannerStartsTheLevelOnceHoweverItGoes) {
  const struct {
    double wait;
    const char* step;
  } cases[] = {{0, "wait 2"},
               {0.4, "tap 320 480"},
               {1.2, "tap 320 480"},
               {0.4, "send closePopups"},
               {1, BACK.c_str()}};
  for (const auto& way : cases) {
    rt::make<LevelStartSlider>()->displayPopUp();
    driver.wait(way.wait);
    EXPECT_EQ(after(way.step), "startGameMusic dispatchPregameBonus startGameSliderEnd ") << way.step;
    EXPECT_FALSE(engine.pausable.isPaused()) << way.step;
  }
  heard.clear();
  rt::make<LevelStartSlider>()->displayPopUp();
  driver.wait(1);
  driver.step("tap 320 900");
  driver.wait(0.5);
  EXPECT_EQ(heard, "") << "a touch beside it";
  driver.wait(3);
}

// Whoever takes the bet is told of it once; the level begins in either case.
TEST_F(LevelPopups, AHardLevelOffersItsWagerOnce) {
  GameConfig::HARD_WAGER_ENABLED = true;
  board().level()->setHard(true);
  std::function<void()> accept;
  questions().offerHardWager.answer(*engine.stage, [&](std::function<void()> call) {
    accept = std::move(call);
    return true;
  });
  rt::make<LevelStartSlider>()->displayPopUp();
  driver.wait(1);
  EXPECT_EQ(after("tap 320 480"), "startGameMusic dispatchPregameBonus ");
  ASSERT_TRUE(accept);
  accept();
  EXPECT_EQ(heard, "startGameMusic dispatchPregameBonus startGameSliderEnd ");
  rt::make<LevelStartSlider>()->displayPopUp();
  driver.wait(1);
  EXPECT_EQ(after("tap 320 480"), "startGameMusic dispatchPregameBonus startGameSliderEnd ");
  GameConfig::HARD_WAGER_ENABLED = false;
}

}  // namespace
}  // namespace match
