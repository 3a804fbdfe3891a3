// The levels behind the last one, from the land above the map to the prize.

#include "config/ModelManager.h"
#include "features/events/LiveGame.h"
#include "features/forgotten/EndOfContentLand.h"
#include "features/forgotten/EndOfContentManager.h"
#include "features/forgotten/LeaderBoardTabElement.h"
#include "features/forgotten/SocialPanelLeaderboardTab.h"
#include "features/map/MapScreen.h"
#include "features/medal/MOELManager.h"
#include "features/screens/UIManager.h"
#include "gs/backend/Backend.h"
#include "model/level/UserUtil.h"
#include "runtime/system/Files.h"
#include "support/Times.h"

namespace match {
namespace {

// Nobody else has anything to say on the map.
const LiveGame::Plan QUIET{ModelManager::POPUPFLOW_CONFIG, R"({"maxPopups": 1, "popups": {
    "Prize": {"class_name": "com.vessoria.match.controller.EOCLeaderboardEventManager", "priority": 1,
              "screenState": ["map"], "mustShow": true},
    "End": {"class_name": "com.vessoria.match.ui.popup.EndOfContentPopUp", "priority": 2, "screenState": ["map"]}}})"};

struct Forgotten : testing::Test {
  Forgotten() {
    // A single rival, and a week without a board before the next one.
    serve(R"({"rivals": 1, "days": 21})");
    const RunningGame run(data, "1_1");
    User& user = *run.singleton().user();
    const int episode = GameConfig::MAX_EPISODES;
    const std::string last = LevelDef::id(episode, UserUtil::getMaxLevelForEpisode(episode));
    user.setUnlockedLevel(last);
    user.setCurrentLevel(last);
    user.unlockAfterWin();
    run.singleton().gsUser()->ftueComplete();
    // They have been shown around.
    run.bus().dispatchEventWith(EndOfContentManager::TUTORIAL_EOC_END);
  }
  void serve(const std::string& board) const {
    rt::AppFolder(data + "/server")
        .write("competitions.json", rt::join(R"({"Forgotten_Levels": )", board, '}'));
  }
  static EndOfContentManager& levels(const LiveGame& game) { return game.find<EndOfContentManager>(); }
  static EOCLeaderboardInstance& board(const LiveGame& game) {
    return *game.find<EOCLeaderboardEventManager>().currentEventInstance();
  }
  static const LandAbove* land(const LiveGame& game) {
    const RootScreen& root = *game.run.singleton().uiManager()->rootScreen();
    return dynamic_cast<MapScreen&>(*root.activeScreen()).landAbove();
  }

  rt::TestFolder folder;
  const std::string data = folder.path();
};

TEST_F(Forgotten, LevelsAreWonOneAfterTheOtherAndPaidByRankOnce) {
  int coins = 0;
  {
    const LiveGame game(data, {QUIET});
    ASSERT_TRUE(land(game));
    EXPECT_EQ(RunningGame::popup(), "PlayLevelPopup") << "the next one offers itself";
    const std::string level = levels(game).getNextLevel();
    EXPECT_EQ(game.user().currentLevel(), level);
    game.find<MOELManager>().startEvent(HOUR, false);
    EXPECT_TRUE(game.run.singleton().questions().isMedalOffered(UserUtil::levelStrToLevelIndex(level) + 1));
    game.win();
    EXPECT_EQ(board(game).score(), 1);
    EXPECT_TRUE(levels(game).isForgottenLevel(level)) << "until another one begins";
    EXPECT_NE(levels(game).getNextLevel(), level);
    game.run.play({"tap _nextButton", "wait 5"});
    EXPECT_EQ(game.user().currentLevel(), levels(game).getNextLevel());
    // Others are played for their own sake.
    game.run.play({"tap generic_exit", "wait 1"});
    game.user().setCurrentLevel("1_1");
    game.run.play({"send requestStartGame", "wait 1"});
    game.win();
    EXPECT_EQ(board(game).score(), 1);
    coins = game.user().lollipops();
    // The game ends in the bonus of the next one.
    const int next = UserUtil::levelStrToLevelIndex(levels(game).getNextLevel()) + 1;
    game.user().setOpenWin(rt::Value::object({{"episode", UserUtil::levelIDtoEp(next)},
                                              {"game", UserUtil::levelIDtoGame(next)},
                                              {"unlockedBefore", game.user().unlockedLevelId()}}));
  }
  int paid = 0;
  {
    const LiveGame game(data, {QUIET});
    EXPECT_EQ(board(game).score(), 2);
    // What makes no sense costs nobody the prize.
    game.run.singleton().setNetworkAvailable(false);
    const std::string id = board(game).id();
    game.later(12 * DAY_IN_HOURS);
    for (const char* reward : {"{}", R"({"rank": -1, "rewards": []})"})
      game.run.bus().dispatchEventWith(
          NotificationType::ON_LEADERBOARD_REWARD, false,
          rt::Value::object({{"leaderboardId", id}, {"reward", rt::parseJson(reward)}}));
  }
  for (const char* popup : {"LeaderBoardClaimReward", "EndOfContentPopUp"}) {
    const LiveGame game(data, {QUIET}, 12 * DAY_IN_HOURS);
    EXPECT_FALSE(land(game)) << "no board runs";
    game.run.play({"wait 3"});
    EXPECT_EQ(RunningGame::popup(), popup);
    if (paid == 0) paid = game.user().lollipops();
    EXPECT_GT(paid, coins);
    EXPECT_EQ(game.user().lollipops(), paid);
  }
}

// The player has logged in to an account that was last played before this board began.
TEST_F(Forgotten, WinsCountWhateverTheAccountKnows) {
  const LiveGame game(data, {QUIET});
  ASSERT_TRUE(land(game));
  game.user().user_leaderboards = rt::Value::object();
  game.win();
  EXPECT_EQ(board(game).score(), 1);
}

TEST_F(Forgotten, TheWayBackDownBeginsOnTheirLand) {
  const LiveGame game(data, {QUIET});
  game.run.play({"key BACK", "wait 1"});
  const RootScreen& root = *game.run.singleton().uiManager()->rootScreen();
  const MapScroll& scroll = dynamic_cast<MapScreen&>(*root.activeScreen()).scroll();
  const double top = scroll.top();
  game.run.play({"swipe 320 600 320 300", "wait 1"});
  EXPECT_GT(scroll.top(), top + 200);
}

// The map may come anew in the middle of it, as when the board arrives late.
TEST_F(Forgotten, NoLevelIsOfferedOverTheLesson) {
  const RunningGame run(data, {}, 7, {}, BuildConfig{.CONSENT_ENABLED = false}, {}, [](rt::Engine&) {
    ModelManager::instance().getModel(QUIET.config)->setObjects(rt::parseJson(QUIET.entry));
  });
  run.play({"wait 1"});
  if (!run.singleton().inited()) run.play({"tap _genericButton"});
  run.play({"wait 4"});
  EXPECT_EQ(RunningGame::popup(), "PlayLevelPopup");
  run.play({"key BACK", "wait 1", "send tutorialEvent FTUE_EOC_TUTORIAL", "wait 1"});
  run.singleton().uiManager()->rootScreen()->renewMapScreen();
  run.play({"wait 4"});
  EXPECT_TRUE(run.singleton().questions().isTutorialRunning());
  EXPECT_EQ(RunningGame::popup(), "");
}

TEST_F(Forgotten, TheServerMayChangeTheDates) {
  double end = 0;
  {
    const LiveGame game(data, {QUIET});
    end = board(game).endTime();
  }
  serve(R"({"rivals": 1, "days": 20})");
  const LiveGame game(data, {QUIET});
  const double day = 24 * 3600 * 1000;
  EXPECT_EQ(board(game).endTime(), end - day);
  EXPECT_EQ(game.user().user_leaderboards[board(game).id()]["config"]["endTime"].number(), end - day);
  // Also while its land is in sight.
  serve(R"({"rivals": 1, "days": 21})");
  game.later(1);
  game.find<GSLeaderBoardController>().fetchLeaderBoards();
  game.run.play({"wait 2"});
  EXPECT_EQ(board(game).endTime(), end);
}

TEST_F(Forgotten, TheServerHearsOfWinsThatWereWonWithoutIt) {
  { const LiveGame game(data, {QUIET}); }
  serve("null");
  const LiveGame game(data, {QUIET});
  game.win();
  EXPECT_EQ(board(game).score(), 1);
  serve(R"({"rivals": 1, "days": 21, "game": {"rewards": [{"from": 0, "to": 9, "rewards": [
      {"subtype": "costume", "costume": "any"}, {"subtype": "costume", "costume": "torero_all"}]}]}})");
  // The answer of before holds for some minutes.
  game.later(1);
  game.run.play({"tap _nextButton", "wait 5"});
  board(game).setLeaderboardData();
  game.run.play({"wait 2"});
  EXPECT_EQ(board(game).userData()["score"], 1);
  game.run.play({"key BACK", "wait 1", "tap leaderboard_button", "wait 1"});
  const auto& prizes = dynamic_cast<rt::Container&>(*game.run.engine->stage->find("rewardsGroup"));
  std::string seen;
  for (int i = 0; i < prizes.childCount(); ++i) {
    for (const char* kind : {"_genericBooster", "_part", "_costume"}) {
      const auto* tile = dynamic_cast<rt::Container*>(prizes.childAt(i));
      if (const auto* picture = tile ? tile->find(kind) : nullptr; picture && picture->isVisible())
        seen += kind;
    }
  }
  EXPECT_EQ(seen, "_part_costume");
}

// Brings the server's answer to a report only when the test says so.
struct SlowReports : gs::BackendDelegate {
  explicit SlowReports(gs::Backend& backend) : backend(backend) { backend.setDelegate(this); }
  ~SlowReports() override { backend.setDelegate(connection); }
  void onResponse(uint32_t id, const rt::Value& record) override {
    const rt::Value& answer = record["r"]["r"];
    isPrizeGiven |= answer.has("reward");
    if (answer.has("user") && !answer.has("users")) return held.emplace_back(id, record), void();
    connection->onResponse(id, record);
  }
  void onDisconnect() override {}

  gs::Backend& backend;
  gs::BackendDelegate* connection = backend.delegate();
  std::vector<std::pair<uint32_t, rt::Value>> held;
  bool isPrizeGiven = false;
};

// The server gives the places by what it knows then.
TEST_F(Forgotten, ThePrizeWaitsForTheReport) {
  { LiveGame(data, {QUIET}).win(); }
  const LiveGame game(data, {QUIET});
  SlowReports network(*gs::GS::api().service<gs::Backend>());
  game.later(12 * DAY_IN_HOURS);
  game.run.play({"wait 50"});
  EXPECT_FALSE(network.isPrizeGiven);
  ASSERT_FALSE(network.held.empty());
  for (const auto& [id, record] : network.held) network.connection->onResponse(id, record);
  game.run.play({"wait 2"});
  EXPECT_TRUE(network.isPrizeGiven);
}

// Nobody has anything else to play then.
TEST_F(Forgotten, TheNextBoardBringsItsLandWhileTheMapIsOpen) {
  serve(R"({"rivals": 1})");
  const LiveGame game(data, {QUIET});
  game.run.play({"key BACK", "wait 1"});
  const std::string last = board(game).id();
  game.later(board(game).timeLeft() / 1000 / LiveGame::HOUR);
  game.run.play({"wait 5"});
  EXPECT_NE(board(game).id(), last);
  ASSERT_TRUE(land(game));
  EXPECT_FALSE(dynamic_cast<const EndOfContentLand&>(*land(game)).isOver());
}

TEST_F(Forgotten, ALevelThatWasBegunInTimeCounts) {
  const LiveGame game(data, {QUIET});
  game.win(0, 12 * DAY_IN_HOURS);
  EXPECT_FALSE(levels(game).userIsPlayingEOC());
  EXPECT_EQ(board(game).score(), 1);
}

// The player's state keeps each of them.
TEST_F(Forgotten, NoServerMayPromiseTooMuch) {
  const LiveGame game(data, {QUIET});
  game.win();
  game.run.singleton().setNetworkAvailable(false);
  game.later(12 * DAY_IN_HOURS);
  game.run.bus().dispatchEventWith(NotificationType::ON_LEADERBOARD_REWARD, false,
                                   rt::Value::object({{"leaderboardId", board(game).id()},
                                                      {"reward", rt::parseJson(R"({"rank": 0, "rewards": [
                               {"type": "random", "amount": 2000000000}]})")}}));
  const auto& waiting = game.find<EOCLeaderboardEventManager>().waiting();
  ASSERT_EQ(waiting.size(), 1u);
  EXPECT_EQ(waiting.front().drawn.size(), 50u);

  // On the map, where a tap tells what has been drawn.
  game.run.play({"tap _nextButton", "wait 5", "expect _randomPointer"});
  const auto& popup = dynamic_cast<rt::Container&>(*VSPopUpManager::getCurrentPopUp());
  const rt::Point prize = popup.find("win")->localToGlobal({0, 0});
  game.run.play({rt::join("tap ", prize.x, ' ', prize.y), "wait 0.5"});
  EXPECT_FALSE(popup.find("_randomPointer")->isVisible());
  EXPECT_GT(popup.find("_bubble")->bounds(nullptr).width, 100);
}

TEST_F(Forgotten, LevelsBuildALandAndBeginAgain) {
  const LiveGame game(data, {QUIET});
  const struct {
    int score;
    const char* stage;
  } visits[] = {{0, "stage_0"},       {3, "stage_0 rests"},  {5, "stage_1 rises"},  {5, "stage_1 rests"},
                {9, "stage_1 rests"}, {10, "stage_2 rises"}, {15, "stage_3 rests"}, {41, "stage_3 rests"}};
  for (const auto& [score, seen] : visits) {
    rt::Value(game.user().user_leaderboards[board(game).id()]).set("score", score);
    const EndOfContentManager::Stage stage = levels(game).showStage();
    EXPECT_EQ(stage.name + (stage.isNew ? " rises" : stage.isAtRest ? " rests" : ""), seen) << score;
  }
  const auto levelAfter = [&](int wins) {
    rt::Value(game.user().user_leaderboards[board(game).id()]).set("score", wins);
    return levels(game).getNextLevel();
  };
  const rt::Value& all = ModelManager::instance().data(ModelManager::EOC_EVENT_CONFIG)["levelList"];
  EXPECT_EQ(levelAfter(static_cast<int>(all.size()) + 1), levelAfter(1));
}

}  // namespace
}  // namespace match
