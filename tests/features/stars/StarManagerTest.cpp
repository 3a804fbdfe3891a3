// Stars for few attempts: what a level brings, and what the player has.

#include "features/stars/StarManager.h"

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/profile/PlayerFixture.h"

namespace match {
namespace {

// The tests put a StarManager on the fixture's bus, profile and persistence and let `record` play
// levels. make() writes the two thresholds into the shared model, saves and drops the old manager
// and begins a new one, so it also serves as a restart. The flag and the model are global, which
// is why the destructor sets both back for other tests.
struct StarManagerTest : PlayerFixture {
  StarManagerTest() {
    GameConfig::SCORE_REMOVAL_ENABLED = true;
    level->episode = level->game = level->numericId = 1;
    make();
  }
  ~StarManagerTest() override {
    // The manager goes first, while the flag and the configuration it was made with still stand.
    stars = nullptr;
    GameConfig::SCORE_REMOVAL_ENABLED = false;
    ModelManager::instance().clearConfig(ModelManager::SCORE_REMOVAL_CONFIG);
  }
  void make(int three = 1, int two = 2, bool isOnline = true) {
    ModelManager::instance()
        .getModel(ModelManager::SCORE_REMOVAL_CONFIG)
        ->setObjects(rt::Value::object({{"threeStarsThreshold", three}, {"twoStarsThreshold", two}}));
    // What the old manager knew has to be saved before the new one is made, and two must not
    // listen on the bus together.
    leave();
    stars = rt::make<StarManager>(StarManager::Services{*bus, questions, *user, [=] { return isOnline; }},
                                  &gs::GS::api().persistence());
    stars->init();
  }
  void leave() {
    gs::GS::api().persistence().saveNow();
    stars = nullptr;
  }
  // One digit for each number of attempts. With the thresholds 1 and 2, 0 and 1 attempts bring 3
  // stars, 2 bring 2, and 3 or more bring 1: "3321111".
  std::string earned() const {
    std::string row;
    for (const int attempts : {0, 1, 2, 3, 4, 5, 10})
      row += std::to_string(stars->getStarAmountEarned(attempts));
    return row;
  }

  rt::Ref<StarManager> stars;
  rt::Ref<LevelDef> level = rt::make<LevelDef>();
};

TEST_F(StarManagerTest, FewerAttemptsBringMore) {
  EXPECT_EQ(earned(), "3321111");
  make(2, 4);
  EXPECT_EQ(earned(), "3332211");
  // With equal thresholds no number of attempts is left that brings two stars.
  make(2, 2);
  EXPECT_EQ(earned(), "3331111");
}

TEST_F(StarManagerTest, EachLostAttemptCostsAStarUntilTheLevelIsWon) {
  // Tells the stars at stake before the attempt. Any word but "win" and "loss" leaves the level
  // begun and not ended.
  const auto play = [&](const char* end) {
    const int atStake = stars->starsAtStake(*level);
    record->startLevel(0);
    if (std::string_view(end) == "win") record->winLevel(0, 0, 100, 1);
    if (std::string_view(end) == "loss") record->loseLevel(0, 0, 0);
    return atStake;
  };
  EXPECT_EQ(play("the app ends"), 3);
  EXPECT_EQ(play("loss"), 3) << "what was begun but never ended doesn't count";
  EXPECT_EQ(play("win"), 2);
  EXPECT_EQ(stars->starsAtStake(*level), 2) << "what was won stays";
  EXPECT_EQ(stars->starsWonAt(*level), 2);
  EXPECT_EQ(play("win"), 2);
  EXPECT_EQ(stars->totalAmountOfStars(), 2) << "a level brings its stars once";
  EXPECT_EQ(user->user_stats.starAmount, 2);
}

TEST_F(StarManagerTest, TheTotalOutlivesTheGameAndMendsTheProfile) {
  user->user_stats.starAmount = 10;
  stars->addStars(2);
  EXPECT_EQ(stars->levelAmountOfStars(), 2);
  // The manager is saved and dropped while the fixture's game is still there; stop() comes after.
  leave();
  stop();
  start();
  for (const bool isOnline : {false, true}) {
    // The profile is put below the saved total of 10 + 2 = 12. The total is right either way, but
    // the profile is raised to it only when online.
    user->user_stats.starAmount = 5;
    make(1, 2, isOnline);
    EXPECT_EQ(stars->totalAmountOfStars(), 12);
    EXPECT_EQ(user->user_stats.starAmount, isOnline ? 12 : 5);
  }
  user->user_stats.starAmount = 40;
  make();
  EXPECT_EQ(user->user_stats.starAmount, 40) << "never lowered";
}

TEST_F(StarManagerTest, ALessonIsOfferedUntilItWasHeard) {
  std::string offered;
  bus->on(NotificationType::TUTORIAL_EVENT, *bus, [&](rt::Event& event) { offered += event.data().text(); });
  const auto offer = [&] {
    offered.clear();
    bus->dispatchEventWith(NotificationType::PLAY_LEVEL_POPUP_DISPLAY_COMPLETE);
    return offered;
  };
  EXPECT_EQ(offer(), "SCORE_REMOVAL_STEP_1");
  EXPECT_EQ(offer(), "SCORE_REMOVAL_STEP_1");
  // After two losses the third attempt brings 1 star, and a further loss can't lower that.
  for (int i = 0; i < 2; ++i) record->startLevel(0), record->loseLevel(0, 0, 0);
  EXPECT_EQ(offer(), "") << "one star is left whatever happens";
  record->startLevel(0), record->winLevel(0, 0, 100, 1);
  EXPECT_EQ(offer(), "SCORE_REMOVAL_STEP_1");
  // This event marks the lesson as heard. Being shown, even several times, doesn't.
  bus->dispatchEventWith(NotificationType::TUTORIAL_SCORE_REMOVAL_PRE_GAME_END);
  EXPECT_EQ(offer(), "");
  make();
  EXPECT_EQ(offer(), "") << "after a restart";
}

}  // namespace
}  // namespace match
