// Lives by the clock: what takes them, what brings them, and when they cost nothing.

#include "features/lives/LifeManager.h"

#include "app/NotificationType.h"
#include "config/ModelManager.h"
#include "features/profile/PlayerFixture.h"

namespace match {
namespace {

using namespace std::chrono_literals;
using rt::Value;
using Type = LifeManager::InfiniteType;

struct Lives : PlayerFixture {
  Lives() { begin(); }
  ~Lives() override { happyHours(Value::list()); }

  void begin() {
    lives = rt::make<LifeManager>(LifeManager::Services{*bus, timers, questions, flags, *user});
    ledger = rt::make<GrantLedger>();
    lives->joinLedger(*ledger);
    lives->keepIn(gs::GS::api().persistence());
    lives->init(5, 300);
  }
  void closeFor(double seconds) {
    stop();
    lives = nullptr;
    clock.advance(seconds);
    start();
    begin();
  }
  // As on a device: seconds pass, each with its tick.
  void wait(int seconds) {
    for (int i = 0; i < seconds; ++i) pass(1);
  }
  void setLives(int number) {
    lives->setNumLife(number);
    EXPECT_EQ(lives->numLife(), number);
  }
  int64_t now() const { return clock.epochMilliseconds() / 1000; }
  static void happyHours(const Value& list) {
    ModelManager::instance()
        .getModel(ModelManager::HAPPY_HOUR_CONFIG)
        ->setObjects(Value::object({{"eventList", list}}));
  }
  void happyHour(int seconds) const {
    happyHours(Value::list({Value::object({{"happyHourStart", now()}, {"happyHourEnd", now() + seconds}})}));
  }

  rt::Ref<LifeManager> lives;
  rt::Ref<GrantLedger> ledger;
  const rt::Ref<LevelDef> level = rt::make<LevelDef>();
};

TEST_F(Lives, ComeByTheClockAlsoWhileTheGameIsClosed) {
  EXPECT_EQ(lives->numLife(), 5) << "a new player has all of them";
  const struct {
    int lives, seconds, after;
    const char* next;
  } cases[] = {{2, 299, 2, "0:01"}, {2, 840, 4, "1:00"}, {0, 1499, 4, "0:01"}, {3, 86400, 5, "--:--"}};
  for (const bool isClosed : {false, true}) {
    for (const auto& each : cases) {
      setLives(5);
      wait(1);
      setLives(each.lives);
      isClosed ? closeFor(each.seconds) : pass(each.seconds);
      EXPECT_EQ(lives->numLife(), each.after) << each.seconds << " s, closed: " << isClosed;
      EXPECT_EQ(lives->timeToSpawnFormatted(), each.next) << each.seconds << " s, closed: " << isClosed;
    }
  }
  setLives(3);
  wait(100);
  closeFor(250);
  EXPECT_EQ(lives->numLife(), 4);
  EXPECT_EQ(lives->timeToFullReSpawn(), 250) << "what had passed of the next life isn't forgotten";
}

TEST_F(Lives, GoOnComingAfterTheClockWasSetBack) {
  setLives(2);
  wait(200);
  clock.shiftDeviceTime(-86400);
  wait(99);
  EXPECT_EQ(lives->numLife(), 2);
  wait(2);
  EXPECT_EQ(lives->numLife(), 3);
  clock.shiftDeviceTime(-86400);
  closeFor(301);
  EXPECT_EQ(lives->numLife(), 3) << "nobody knows how long it was closed";
  wait(300);
  EXPECT_EQ(lives->numLife(), 4);
}

TEST_F(Lives, StillComeWhenSecondsNeedMoreThan32Bits) {
  clock.shiftDeviceTime(2147483600.0 - now());
  setLives(2);
  closeFor(601);
  EXPECT_EQ(lives->numLife(), 4);
  user->setUnlockedLevel("1_7");
  happyHour(10);
  EXPECT_EQ(lives->timeLeftForHappyHour(), "0:00:10");
}

TEST_F(Lives, AreTakenByTheFirstMoveAndBroughtBackByAWin) {
  lives->firstMoveMade(false);
  EXPECT_EQ(lives->numLife(), 5) << "the computer plays for nothing";
  lives->firstMoveMade(true);
  EXPECT_EQ(lives->numLife(), 4);
  wait(3600);
  EXPECT_EQ(lives->numLife(), 4) << "the life in play keeps its place";
  lives->lifeReturned();
  EXPECT_EQ(lives->numLife(), 5);

  lives->firstMoveMade(true);
  wait(1000);
  lives->attemptLost(*level, true);
  EXPECT_EQ(lives->timeToSpawnFormatted(), "5:00");
  wait(300);
  EXPECT_EQ(lives->numLife(), 5);

  setLives(2);
  lives->firstMoveMade(true);
  pass(3600);
  wait(600);
  EXPECT_EQ(lives->numLife(), 4) << "after an hour in the background, and as long as the level goes on";
  lives->lifeReturned();
  EXPECT_EQ(lives->numLife(), 5);
  lives->firstMoveMade(true);
  closeFor(10);
  EXPECT_EQ(lives->numLife(), 4) << "the game was closed in a level";

  setLives(5);
  lives->firstMoveMade(true);
  bus->dispatchEventWith(NotificationType::EXIT_GAME);
  wait(300);
  EXPECT_EQ(lives->numLife(), 5) << "the level was left without an end";

  setLives(4);
  lives->firstMoveMade(true);
  wait(600);
  lives->attemptLost(*level, true);
  EXPECT_EQ(lives->numLife(), 5) << "one was missing before, so both places were free";
  // Behind the fiesta's first level, leaving costs one before the first move too.
  for (const auto& [game, left] : {std::pair(1, 5), {2, 4}}) {
    level->game = game;
    lives->attemptLost(*level, false);
    EXPECT_EQ(lives->numLife(), 5);
    questions.inEpicFiestaMap.answer(*bus, [] { return true; });
    lives->attemptLost(*level, false);
    EXPECT_EQ(lives->numLife(), left);
    questions.inEpicFiestaMap.answer(*bus, [] { return false; });
  }
}

TEST_F(Lives, DecideWhetherALevelBegins) {
  std::string answer;
  for (const NotificationType::Name event :
       {NotificationType::START_PREGAME_POPUP, NotificationType::START_GAME, NotificationType::OUT_OF_LIFE})
    bus->on(event, *bus, [&, event](rt::Event&) { answer = event; });
  const auto ask = [&] {
    bus->dispatchEventWith(NotificationType::REQUEST_START_GAME);
    return std::exchange(answer, "");
  };
  EXPECT_EQ(ask(), "startPregamePopup");
  setLives(0);
  EXPECT_EQ(ask(), "outOfLife");
  flags.aiMode = true;
  EXPECT_EQ(ask(), "startGame");
  flags.aiMode = false;
  lives->infiniteCustomStart(Type::GIFT, 1h);
  EXPECT_EQ(ask(), "startPregamePopup");
}

// What was bought, won or given counts at once, from the first level on.
TEST_F(Lives, CostNothingWhileTheyAreUnlimited) {
  setLives(1);
  lives->infiniteCustomStart(Type::EVENT, 30min);
  EXPECT_EQ(lives->numLife(), 100);
  lives->firstMoveMade(true);
  closeFor(60);
  EXPECT_EQ(lives->timeLeftForInfinite(), "0:28:59");
  EXPECT_TRUE(ledger->pay("gift/1", Value::object({{"unlimited_lives:gift", 7200}, {"life", 3}})));
  EXPECT_EQ(lives->timeLeftForInfinite(), "2:28:59") << "more time lengthens what runs";
  wait(8940);
  EXPECT_EQ(lives->numLife(), 5) << "all are there at the end";
  EXPECT_EQ(lives->timeLeftForInfinite(), "--:--");
  EXPECT_FALSE(lives->canShowInfinitePopup());

  setLives(1);
  EXPECT_TRUE(ledger->pay("purchase/1", Value::object({{"life", 3}}), "purchase"));
  EXPECT_EQ(lives->numLife(), 4);
  // What a pack brings besides is known by its tier.
  EXPECT_TRUE(ledger->pay("purchase/2", Value::object({{"unlimited_lives:tier2", 7200}}), "purchase"));
  closeFor(60);
  EXPECT_EQ(lives->currInfiniteTier(), 2);
  EXPECT_EQ(lives->timeLeftForInfinite(), "1:58:59");
  EXPECT_TRUE(lives->canShowInfinitePopup());
}

TEST_F(Lives, AreFreeForAsLongAsWasGivenWhateverTheClockSays) {
  constexpr double YEAR = 365 * 86400.0;
  lives->infiniteCustomStart(Type::EVENT, 30min);
  clock.shiftDeviceTime(YEAR);
  wait(2);
  EXPECT_EQ(lives->numLife(), 5);
  setLives(1);
  clock.shiftDeviceTime(-YEAR);
  wait(8);
  EXPECT_EQ(lives->timeLeftForInfinite(), "0:29:50") << "they were over only by a clock that was ahead";
  EXPECT_TRUE(lives->canShowInfinitePopup());
  wait(1790);
  EXPECT_LT(lives->numLife(), 5) << "their end has brought all lives once";

  clock.shiftDeviceTime(YEAR);
  lives->infiniteCustomStart(Type::GIFT, 30min);
  wait(60);
  clock.shiftDeviceTime(-YEAR);
  closeFor(0);
  EXPECT_EQ(lives->timeLeftForInfinite(), "0:30:00") << "given while it was ahead";
  EXPECT_FALSE(lives->canShowInfinitePopup()) << "those that were won are over";
  wait(1800);
  EXPECT_EQ(lives->numLife(), 5);
}

TEST_F(Lives, CostNobodyAnythingInAHappyHour) {
  setLives(3);
  lives->firstMoveMade(true);
  happyHour(3600);
  EXPECT_FALSE(lives->happyHourActive()) << "not in the first levels";
  user->setUnlockedLevel("1_7");
  ASSERT_GT(user->unlockedLevelId(), LifeManager::FTUE_MIN_LEVEL);
  ASSERT_TRUE(lives->happyHourActive());
  lives->lifeReturned();
  EXPECT_EQ(lives->numLife(), 3) << "it was paid before";
  lives->firstMoveMade(true);
  EXPECT_EQ(lives->numLife(), 3);
  EXPECT_EQ(lives->timeLeftForHappyHour(), "1:00:00");
  lives->infiniteCustomStart(Type::GIFT, 150min);
  wait(1);
  EXPECT_EQ(lives->activeFirst(), LifeManager::HH_ACTIVE_FIRST);
  EXPECT_EQ(lives->timeLeftForHappyHour(), "2:29:59") << "the later end counts, second by second";
  EXPECT_EQ(lives->roundedTimeLeftForHappyHour(), 2);
  wait(3599);
  EXPECT_TRUE(lives->happyHourActive()) << "its last second";
  wait(1);
  EXPECT_FALSE(lives->happyHourActive());
  EXPECT_EQ(lives->activeFirst(), 0);
  EXPECT_TRUE(lives->isFree());
}

TEST_F(Lives, CanBeHadForSomeVideosAnHour) {
  user->setUnlockedLevel("1_15");
  ModelManager::instance()
      .getModel(ModelManager::ADS_OOL_CONFIG)
      ->setObjects(Value::object({{"active", 1},
                                  {"livesReward", 1},
                                  {"timesToShow", 4},
                                  {"coolDown", 3600},
                                  {"minLevelUnlocked", 12}}));
  EXPECT_FALSE(lives->adVideoLivesAllowed()) << "the game has no videos";
  questions.canShowAdPayerProbability.answer(*bus, [](int, int) { return true; });
  EXPECT_FALSE(lives->adVideoLivesAllowed()) << "there are lives";
  for (int video = 1; video <= 4; ++video) {
    setLives(0);
    EXPECT_TRUE(lives->adVideoLivesAllowed()) << video;
    lives->addALifeFromVideo();
    EXPECT_EQ(lives->numLife(), 1) << video;
  }
  setLives(0);
  EXPECT_FALSE(lives->adVideoLivesAllowed());
  clock.advance(3601);
  EXPECT_TRUE(lives->adVideoLivesAllowed());
  questions.inEpicFiestaMap.answer(*bus, [] { return true; });
  EXPECT_TRUE(lives->adVideoLivesAllowed()) << "that map's first level is nobody's first";
  // Videos for other things don't speak for these.
  ObjectDefDictionary &own = *ModelManager::instance().getModel(ModelManager::ADS_OOL_CONFIG),
                      &general = *ModelManager::instance().getModel(ModelManager::ADS_GENERAL_CONFIG);
  own.setObjects(Value::object({{"timesToShow", 4}}));
  general.setObjects(Value::object({{"active", 1}}));
  EXPECT_FALSE(lives->adVideoLivesAllowed());
  general.clear();
}

}  // namespace
}  // namespace match
