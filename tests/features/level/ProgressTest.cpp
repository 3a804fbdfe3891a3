// What a player has won is there the next time, whatever happens right after the win.

#include <gtest/gtest.h>

#include "app/NotificationType.h"
#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "features/events/LiveFeatures.h"
#include "features/rewards/GrantLedger.h"
#include "gs/GS.h"
#include "logic/BoardMoveMaker.h"
#include "model/level/UserUtil.h"
#include "support/BatteryDies.h"
#include "support/Complaints.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"

namespace match {
namespace {

TEST(Progress, AWinIsSavedBeforeAnybodyHearsOfIt) {
  rt::TestFolder folder;
  const std::string data = folder / "data", copy = folder / "copy";
  rt::Complaints complaints;
  {
    const RunningGame run(data);
    ASSERT_TRUE(run.goOn());
    ASSERT_EQ(run.level(), "1_1");
    EXPECT_EQ(run.board().level()->scores.size(), 3u) << "no win would bring a star";
    run.bus().on(NotificationType::USER_LEVEL_UP, *run.app,
                 [](rt::Event&) { throw std::runtime_error("a broken balloon"); });
    run.bus().on(NotificationType::COMPLETE_GAME, *run.app, [&](rt::Event&) { batteryDies(data, copy); });
    Sounds::toggleMusic(false);
    run.board().rules().forceGameCompleteWithStars(2, false);
    ASSERT_EQ(run.awaitEnd(), NotificationType::COMPLETE_GAME);
    EXPECT_NE(complaints.find("a broken balloon"), std::string::npos);
  }
  const RunningGame next(copy);
  EXPECT_EQ(next.singleton().user()->getLevelStars(1, 1), 2);
  ASSERT_TRUE(next.goOn());
  EXPECT_EQ(next.level(), "1_2");
  EXPECT_EQ(next.singleton().user()->lollipops(), GameConfig::LOLLIPOPS);
  EXPECT_FALSE(Sounds::isMusicOn());
  EXPECT_TRUE(Sounds::isSoundOn());
}

// From the swipe on that wins. The bonus brings points, and with them stars, before it's seen.
TEST(Progress, AWinBringsTheSameWheneverTheGameEnds) {
  rt::TestFolder folder;
  const std::string data = folder / "data";
  std::vector<std::string> copies;
  const auto die = [&] {
    // What has been handed to the disk is there.
    gs::GS::api().persistence().commit();
    copies.push_back(folder / rt::join("copy", copies.size()));
    batteryDies(data, copies.back());
  };
  int score = 0, stars = 0;
  {
    const RunningGame run(data);
    ASSERT_TRUE(run.goOn());
    run.singleton().lifeManager()->infiniteWipe();
    int scoreSoFar = 0;
    run.bus().on(NotificationType::GLAZE_BURST, *run.app, [&](rt::Event&) {
      scoreSoFar = run.board().score();
      die();
    });
    bool isOver = false;
    run.bus().on(NotificationType::COMPLETE_GAME, *run.app, [&](rt::Event&) { isOver = true; });
    for (const rt::Ref<LevelRequirementDef>& goal : run.board().goals) goal->current = goal->value;
    run.board().rules().setMove(run.board().limit->value - 6);
    const BoardMoveMaker::Move move = run.board().moveMaker().getRandomMove();
    ASSERT_TRUE(move);
    run.swipe(*move.first, *move.second);
    for (int i = 0; i < 30 && !isOver; ++i) {
      run.driver->wait(scoreSoFar == 0 ? 0.5 : 1.5);
      die();
    }
    ASSERT_TRUE(isOver);
    ASSERT_GT(copies.size(), 4u) << "the cascade and the bonus take their time";
    score = run.board().score();
    stars = run.board().level()->scoreThreshold(score);
    EXPECT_GT(score, scoreSoFar);
  }
  // The first one comes again, as a player does.
  copies.push_back(copies.front());
  copies.push_back(data);
  for (const std::string& copy : copies) {
    SCOPED_TRACE(copy);
    const RunningGame next(copy);
    ASSERT_TRUE(next.goOn());
    const User& user = *next.singleton().user();
    EXPECT_EQ(next.level(), "1_2");
    EXPECT_EQ(user.getLevelScore(1, 1), score);
    EXPECT_EQ(user.getLevelStars(1, 1), stars);
    EXPECT_EQ(user.services().record.getTotalWins(), 1);
    EXPECT_EQ(next.singleton().lifeManager()->persist({})["numLife"], GameConfig::MAX_LIFE)
        << "the win gives it back";
  }
}

// The player leaves the level in the turn that wins, or something comes in between.
TEST(Progress, AWinThatDoesNotComeIsNotPaid) {
  for (const bool leaves : {false, true}) {
    SCOPED_TRACE(leaves);
    rt::TestFolder folder;
    const std::string data = folder / "data", copy = folder / "copy";
    {
      const RunningGame run(data);
      ASSERT_TRUE(run.goOn());
      for (const rt::Ref<LevelRequirementDef>& goal : run.board().goals) goal->current = goal->value;
      const BoardMoveMaker::Move move = run.board().moveMaker().getRandomMove();
      ASSERT_TRUE(move);
      run.swipe(*move.first, *move.second);
      const User& user = *run.singleton().user();
      for (int i = 0; i < 50 && !user.openWin().isObject(); ++i) run.driver->wait(0.02);
      EXPECT_TRUE(run.board().rules().playing());
      if (leaves) run.bus().dispatchEventWith(NotificationType::FAIL_GAME);
      for (const rt::Ref<LevelRequirementDef>& goal : run.board().goals) goal->value += 100;
      run.driver->wait(8);
      EXPECT_FALSE(user.openWin().isObject());
      run.singleton().saveNow();
      batteryDies(data, copy);
    }
    const RunningGame next(copy);
    ASSERT_TRUE(next.goOn());
    EXPECT_EQ(next.level(), "1_1");
  }
}

// A feature that counts wins and pieces, and may be given a coin for each win, which is saved at once.
template <char NAME>
class WinCounter : public AbstractPersistableObject<WinCounter<NAME>>, public LevelGuest {
 public:
  static constexpr char LETTERS[] = {NAME, 0};
  static constexpr std::string_view KEY = LETTERS;
  explicit WinCounter(GrantLedger* ledger) : _ledger(ledger) {}

  void levelWon(const LevelDef& level, int collected, int) override {
    wins += 1;
    pieces += collected;
    this->store();
    if (_ledger) _ledger->pay("test/" + level.id(), rt::Value::object({{"coins", 1}}));
    if (heard) heard();
  }
  rt::Value persist(std::string_view) override {
    return rt::Value::object({{"wins", wins}, {"pieces", pieces}});
  }
  void recover(std::string_view, uint32_t, const rt::Value& blob) override {
    wins = blob["wins"].integer();
    pieces = blob["pieces"].integer();
  }

  int wins = 0, pieces = 0;
  std::function<void()> heard;

 private:
  GrantLedger* _ledger;
};

struct Counters {
  explicit Counters(const RunningGame& run)
      : first(add<'a'>(run, false)), paid(add<'b'>(run, true)), last(add<'c'>(run, false)) {}
  template <char NAME>
  static WinCounter<NAME>& add(const RunningGame& run, bool isPaid) {
    Singleton& game = run.singleton();
    auto counter = rt::make<WinCounter<NAME>>(isPaid ? game.grantLedger() : nullptr);
    counter->keepIn(gs::GS::api().persistence());
    return game.features().add(std::move(counter));
  }
  WinCounter<'a'>& first;
  WinCounter<'b'>& paid;
  WinCounter<'c'>& last;
};

TEST(Progress, WhoCountsWinsHasThemAllOnceWheneverTheBatteryDies) {
  rt::TestFolder folder;
  const std::string data = folder / "data";
  int deaths = 0;
  {
    const RunningGame run(data);
    Counters counters(run);
    ASSERT_TRUE(run.goOn());
    const auto die = [&] { batteryDies(data, folder / rt::join("copy", deaths++)); };
    for (const auto moment : {NotificationType::GLAZE_BURST, NotificationType::END_GAME_BONUS_START,
                              NotificationType::BEFORE_COMPLETE_GAME_SLIDER, NotificationType::COMPLETE_GAME})
      run.bus().on(moment, *run.app, [&](rt::Event&) { die(); });
    counters.first.heard = counters.paid.heard = counters.last.heard = die;
    MatchManager& rules = run.board().rules();
    rules.collectionEventObjectiveCollectAmount = 7;
    for (const rt::Ref<LevelRequirementDef>& goal : run.board().goals) goal->current = goal->value;
    rules.setMove(run.board().limit->value - 3);
    const BoardMoveMaker::Move move = run.board().moveMaker().getRandomMove();
    ASSERT_TRUE(move);
    run.swipe(*move.first, *move.second);
    ASSERT_EQ(run.awaitEnd(), NotificationType::COMPLETE_GAME);
    run.driver->wait(3);
  }
  ASSERT_EQ(deaths, 7);
  for (int death = 0; death < deaths; ++death) {
    SCOPED_TRACE(death);
    const RunningGame next(folder / rt::join("copy", death));
    const Counters counters(next);
    // It may end once more while that is made up for.
    if (death == 0)
      counters.last.heard = [&] { batteryDies(folder / "copy0", folder / rt::join("copy", deaths++)); };
    ASSERT_TRUE(next.goOn());
    EXPECT_EQ(next.level(), "1_2");
    for (int wins : {counters.first.wins, counters.paid.wins, counters.last.wins}) EXPECT_EQ(wins, 1);
    for (int pieces : {counters.first.pieces, counters.paid.pieces, counters.last.pieces})
      EXPECT_EQ(pieces, 7);
    EXPECT_EQ(next.singleton().user()->lollipops(), GameConfig::LOLLIPOPS + 1);
    EXPECT_EQ(next.singleton().user()->services().record.getTotalWins(), 1);
  }
}

TEST(Progress, WhoHasWonEverythingPlaysALevelThatExists) {
  rt::TestFolder folder;
  std::string last;
  {
    const RunningGame run(folder.path());
    run.play({"wait 1", "tap _genericButton", "wait 1"});
    last = LevelDef::id(GameConfig::MAX_EPISODES, UserUtil::getMaxLevelForEpisode(GameConfig::MAX_EPISODES));
    run.singleton().user()->setUnlockedLevel(last);
    run.singleton().user()->setCurrentLevel(last);
    ASSERT_TRUE(run.goOn());
    run.board().rules().forceGameCompleteWithStars(1, false);
    ASSERT_EQ(run.awaitEnd(), NotificationType::COMPLETE_GAME);
    EXPECT_TRUE(run.singleton().user()->hasWonLastLevel());
  }
  const RunningGame next(folder.path());
  ASSERT_TRUE(next.goOn());
  EXPECT_EQ(next.level(), last);
}

// The window closes while everything falls; what had begun is neither won nor lost.
TEST(Progress, AWindowClosedInMidCascadeOpensAgain) {
  rt::TestFolder folder;
  {
    const RunningGame run(folder.path());
    ASSERT_TRUE(run.goOn());
    const BoardMoveMaker::Move move = run.board().moveMaker().getRandomMove();
    ASSERT_TRUE(move);
    run.swipe(*move.first, *move.second);
    run.driver->wait(0.3);
    EXPECT_FALSE(run.board().interactable());
  }
  const RunningGame next(folder.path());
  ASSERT_TRUE(next.goOn());
  EXPECT_EQ(next.level(), "1_1");
}

}  // namespace
}  // namespace match
