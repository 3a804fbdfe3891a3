// Whole competitions against the game's own server, and what a bad one may say.

#include <filesystem>
#include <fstream>

#include "../events/LiveGame.h"
#include "features/competitions/PVPCollectionEventManager.h"
#include "features/competitions/PVPRaceEventManager.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/map/MapScreen.h"
#include "features/screens/RootScreen.h"
#include "features/screens/UIManager.h"
#include "support/BatteryDies.h"

namespace match {
namespace {

using rt::parseJson;
using rt::Value;

constexpr int ON_THE_WAY = 10, PRIZE = 100;
// They last from midnight to midnight, and all places pay the same.
constexpr const char* RACE = R"({"collection": null, "boss": null, "race": {
    "every": 1, "day": 0, "days": 1, "size": 4, "rivals": 3, "up": 4,
    "prizes": [{"coins": 100}, {"coins": 100}, {"coins": 100}, {"coins": 100}],
    "game": {"minLevel": 0, "intermediateRewards": [{"score": 1, "type": "coins", "amount": 10}]}}})";
constexpr const char* COLLECTION = R"({"race": null, "boss": null, "collection": {
    "every": 1, "day": 0, "days": 1, "size": 4, "rivals": 3, "up": 4, "colors": ["blue"],
    "prizes": [{"coins": 100}, {"coins": 100}, {"coins": 100}, {"coins": 100}],
    "game": {"minLevel": 0, "multiplier": 3, "intermediateRewards": [{"score": 5, "type": "coins", "amount": 10}]}}})";

struct Competing : testing::Test {
  void plan(const std::string& contests) const {
    LiveGame::open(data, "2_5");
    std::filesystem::create_directories(folder / "server");
    serve(contests);
  }
  void serve(const std::string& contests) const {
    std::ofstream(folder / "server/competitions.json") << contests;
  }
  // All popups that come by themselves, each closed by the back key.
  static std::string seen(const LiveGame& game) {
    std::string names;
    game.run.play({"wait 3"});
    for (int i = 0; i < 9 && !RunningGame::popup().empty(); ++i) {
      names += RunningGame::popup() + ' ';
      game.run.play({"key BACK", "wait 3"});
    }
    return names;
  }
  static void winNext(const LiveGame& game, int pieces = 0) {
    game.run.play({"send requestStartGame", "wait 2", "tap _playButton", "wait 1"});
    ASSERT_TRUE(game.run.awaitMove());
    collect(game, pieces);
    game.run.board().rules().forceGameCompleteWithStars(1, false);
    ASSERT_EQ(game.run.awaitEnd(), NotificationType::COMPLETE_GAME);
    game.run.play({"wait 4", "tap _nextButton", "wait 4"});
  }
  // So many blue pieces break.
  static void collect(const LiveGame& game, int pieces) {
    for (int x = 0; pieces > 0 && x < game.run.board().width(); ++x) {
      for (int y = 0; y < game.run.board().height(); ++y) {
        GameObject* piece = game.run.board().getObject(x, y);
        if (!piece || piece->type() != GameObjectType::MATCH_OBJECT || toText(piece->color()) != "blue")
          continue;
        while (pieces-- > 0) game.find<PVPCollectionEventManager>().countPiece(*piece);
        return;
      }
    }
  }
  static int coins(const LiveGame& game) { return game.user().lollipops(); }

  rt::TestFolder folder;
  const std::string data = folder.path();
};

TEST_F(Competing, ARaceIsJoinedAndPaysOnceThoughTheLastDayWasPlayedOffline) {
  plan(RACE);
  int before = 0;
  {
    const LiveGame game(data);
    before = coins(game);
    EXPECT_EQ(seen(game), "PVPRaceEventPopUp ");
    winNext(game);
    EXPECT_EQ(seen(game), "PVPRaceEventRewardPopup PVPRaceEventPopUp ");
    EXPECT_EQ(coins(game), before + ON_THE_WAY);
    EXPECT_EQ(game.find<PVPRaceEventManager>().currentEventInstance()->levelsWon(), 1);
    game.run.play({"tap eventButton", "wait 2"});
    EXPECT_EQ(RunningGame::popup(), "PVPRaceEventTrackPopup");
    EXPECT_GT(game.run.engine->stage->findAll("petContainer").size(), 1u) << "with the rivals";
    game.run.play({"key BACK", "wait 1"});
    game.run.singleton().setNetworkAvailable(false);
    game.find<PVPRaceEventManager>().levelWon(*rt::make<LevelDef>(), 0, 0);
  }
  // Whoever turns round on the title still takes part before the server has told of anything.
  { const RunningGame title(data); }
  {
    const RunningGame run(data, "2_5");
    EXPECT_TRUE(run.singleton().features().find<PVPRaceEventManager>()->currentEventActive());
  }
  for (const bool isFirst : {true, false}) {
    const LiveGame game(data, {}, 24);
    EXPECT_EQ(seen(game),
              isFirst ? "PVPRaceEventRewardPopup PVPCollectionEventRankChangePopup " : "PVPRaceEventPopUp ");
    EXPECT_EQ(coins(game), before + ON_THE_WAY + PRIZE);
    EXPECT_EQ(game.find<PVPRaceEventManager>().getCurrentRank(), 2);
    EXPECT_EQ(game.user().user_pvp.race_levels_won.members().front().second.integer(), 2);
  }
}

// Its prizes are paid by being shown.
TEST_F(Competing, OnePlainEntryOfTheFlowBringsAllThatThereIs) {
  plan(RACE);
  const LiveGame game(data, {{ModelManager::POPUPFLOW_CONFIG, R"({"maxPopups": 2, "popups": {"All": {
      "class_name": "com.vessoria.match.controller.PVPCollectionEventManager", "priority": 1,
      "screenState": ["map"]}}})"}});
  const int before = coins(game);
  EXPECT_EQ(seen(game), "PVPRaceEventPopUp ");
  winNext(game);
  EXPECT_EQ(seen(game).substr(0, 25), "PVPRaceEventRewardPopup P");
  EXPECT_EQ(coins(game), before + ON_THE_WAY);
}

// Prize, promotion, and how everybody stood at the end: one after the other, however little else may come.
TEST_F(Competing, ACupEndsWithItsRanking) {
  plan(COLLECTION);
  {
    const LiveGame game(data);
    seen(game);
    winNext(game, 5);
    seen(game);
  }
  const LiveGame game(data, {}, 24);
  const std::string told = seen(game);
  EXPECT_TRUE(
      told.starts_with("PVPCollectionEventRewardPopup PVPCollectionEventRankChangePopup "
                       "PVPCollectionEventRankPopup "))
      << told;
}

TEST_F(Competing, WhatTheServerChangesReachesThoseWhoAreIn) {
  plan(COLLECTION);
  {
    const LiveGame game(data);
    EXPECT_EQ(seen(game), "PVPCollectionEventPopup ");
  }
  std::string harder = COLLECTION;
  const std::string goal = R"("score": 5)";
  harder.replace(harder.find(goal), goal.size(), R"("score": 500)");
  serve(harder);
  const LiveGame game(data);
  auto& manager = game.find<PVPCollectionEventManager>();
  const auto hasBadge = [&game] {
    const RootScreen& root = *game.run.singleton().uiManager()->rootScreen();
    return dynamic_cast<MapScreen&>(*root.activeScreen())
               .badgesLayoutGroup()
               .getBadge(BadgeLayoutGroup::PVP_COLLECTION_EVENT_BADGE) != nullptr;
  };
  EXPECT_EQ(manager.currentEventInstance()->collectionItemGoal(), 500);
  EXPECT_TRUE(hasBadge());
  // It's withdrawn under its popup.
  game.run.play({"wait 3"});
  ASSERT_EQ(RunningGame::popup(), "PVPCollectionEventPopup");
  serve(R"({"race": null, "collection": null, "boss": null})");
  // The answer of before holds for some minutes.
  game.later(1);
  game.find<PVPDataManager>().getPVPEvents();
  game.run.play({"wait 2"});
  EXPECT_FALSE(manager.currentEventActive());
  EXPECT_FALSE(hasBadge());
  game.run.play({"resize 820 1180", "wait 1", "tap _greenButton", "wait 2"});
  EXPECT_EQ(RunningGame::popup(), "PlayLevelPopup");
}

TEST_F(Competing, RivalsWentOnWhileTheGameWasAway) {
  plan(RACE);
  const LiveGame game(data);
  seen(game);
  winNext(game);
  seen(game);
  const auto wins = [&game] {
    int all = 0;
    for (const PVPEventInstance::Rank& rank :
         game.find<PVPRaceEventManager>().currentEventInstance()->rankArray())
      all += rank.progress;
    return all;
  };
  const int before = wins();
  game.run.engine->window->dispatchEventWith("deactivate");
  game.later(11);
  game.run.engine->window->dispatchEventWith("activate");
  game.run.play({"wait 1"});
  EXPECT_GT(wins(), before);
}

TEST_F(Competing, PiecesCountWithTheWinAlsoWhenThatWasCutOff) {
  plan(COLLECTION);
  const rt::TestFolder later;
  const std::string cut = later / "cut", afterBonus = later / "afterBonus";
  int all = 0;
  {
    const LiveGame game(data);
    EXPECT_EQ(seen(game), "PVPCollectionEventPopup ");
    game.run.bus().on(NotificationType::END_GAME_BONUS_START, *game.run.app, [&](rt::Event&) {
      batteryDies(data, cut);
      collect(game, 1);
    });
    game.run.bus().on(NotificationType::BEFORE_COMPLETE_GAME_SLIDER, *game.run.app,
                      [&](rt::Event&) { batteryDies(data, afterBonus); });
    game.run.play({"send requestStartGame", "wait 2", "tap _playButton", "wait 1"});
    ASSERT_TRUE(game.run.awaitMove());
    collect(game, 2);
    const auto& manager = game.find<PVPCollectionEventManager>();
    EXPECT_EQ(manager.currentTempCollectionItemCount(), 6) << "the newest level counts three times";
    EXPECT_EQ(game.run.singleton().features().atStake().size(), 1u);
    Board& board = game.run.board();
    for (const rt::Ref<LevelRequirementDef>& goal : board.goals) goal->current = goal->value;
    const BoardMoveMaker::Move move = board.moveMaker().getRandomMove();
    ASSERT_TRUE(move);
    game.run.swipe(*move.first, *move.second);
    ASSERT_EQ(game.run.awaitEnd(), NotificationType::COMPLETE_GAME);
    all = manager.currentEventInstance()->progress();
    EXPECT_GE(all, 9);
  }
  {
    const LiveGame game(afterBonus);
    EXPECT_EQ(game.find<PVPCollectionEventManager>().currentEventInstance()->progress(), all);
  }
  const LiveGame game(cut);
  EXPECT_EQ(game.find<PVPCollectionEventManager>().currentEventInstance()->progress(), all - 3)
      << "with the bonus";
  EXPECT_EQ(seen(game), "PVPCollectionEventPopup PVPCollectionEventRewardPopup ");
}

constexpr const char* CONTEST = R"({"w1": {"type": "collection", "startTime": 0, "endTime": 1767272400000,
    "clientExpr": "user.user_pvp.collection_pieces.w1", "minLevel": 0, "collection_item": "match_object_blue",
    "intermediateRewards": [{"score": 10, "type": "coins", "amount": 10}],
    "pvp": {"rank_up_num": 1, "rank_down_num": 1,
            "rewards": {"rank_3": [{"frame": 0, "rewards": [{"type": "coins", "amount": 60}, {"type": "coins", "amount": 40}]},
                                   {"frame": 1, "rewards": []}]}}}})";

// Nothing that a server says costs the player anything, or pays twice.
TEST_F(Competing, ABadServerCostsNobodyAPrize) {
  plan(R"({"race": null, "collection": null, "boss": null})");
  const LiveGame game(data);
  game.run.singleton().setNetworkAvailable(false);
  auto& manager = game.find<PVPCollectionEventManager>();
  const auto member = [](int count, const char* name) {
    return Value::object(
        {{"initialVal", 100}, {"currentVal", 100 + count}, {"display", Value::object({{"name", name}})}});
  };
  const std::string me = game.find<PVPDataManager>().userId();
  Value users = Value::object({{"a", member(30, "Ana")},
                               {"b", member(11, "orvo77")},
                               {"c9", member(10, "Carl")},
                               {"d8", member(30, "")},
                               {me, member(0, "Me")}});
  manager.onEvents(parseJson(CONTEST));
  manager.onGroup("w1", parseJson(R"({"bandId": "rank_3", "users": {"z": {}}})"));
  manager.onFinalReward("w1", parseJson(R"({"position": 0})"));
  manager.onGroup("w1", Value::object({{"bandId", "rank_3"}, {"users", users}}));
  manager.updateEventManager();
  game.user().user_pvp.collection_pieces.set("w1", 120);
  const PVPCollectionEventInstance& event = *manager.currentEventInstance();
  const auto ranks = [&event] {
    std::string all;
    for (const PVPEventInstance::Rank& rank : event.rankArray())
      all += rt::join(rank.place, rank.currentUser ? "me" : rank.name, rank.rankUp ? "+" : "",
                      rank.rankDown ? "-" : "", ' ');
    return all;
  };
  EXPECT_EQ(ranks(), "0Ana+ 0Lantern fan 8+ 2me 3Player- ");
  manager.onGroup("w1", parseJson(R"({"bandId": "rank_1", "users": {"z": {}}})"));
  EXPECT_EQ(event.progress(), 20) << "a group without the player";
  manager.onGroup("w1",
                  Value::object({{"bandId", "rank_3"},
                                 {"users", Value::object({{me, parseJson(R"({"initialVal": 120})")}})}}));
  EXPECT_EQ(event.progress(), 20) << "one in which they begin anew";
  manager.onGroup("w1", Value::object({{"bandId", "rank_3"}, {"users", users}}));

  const int before = coins(game);
  game.later(2);
  for (const char* answer : {"{}", R"({"position": -1})", R"({"position": "first"})", R"({"position": 0.5})",
                             R"({"position": 5})"}) {
    manager.onFinalReward("w1", parseJson(answer));
    EXPECT_FALSE(manager.takeNotice()) << answer;
  }
  manager.onGroup("w1", Value::object({{"bandId", "rank_99"}, {"users", users}}));
  manager.onFinalReward("w1", parseJson(R"({"position": 0})"));
  EXPECT_FALSE(manager.takeNotice()) << "a band that nobody knows";
  manager.onGroup("w1", Value::object({{"bandId", "rank_3"}, {"users", users}}));
  for (int i = 0; i < 2; ++i) {
    manager.onIntermediateRewards("w1", parseJson(R"([{"type": "coins", "amount": 10}])"));
    manager.onFinalReward("w1", parseJson(R"({"position": 0})"));
    for (int notices = 0; notices < 3; ++notices) EXPECT_EQ(manager.takeNotice().has_value(), i == 0);
    EXPECT_EQ(coins(game), before + 110);
    EXPECT_EQ(manager.getCurrentRank(), 4);
  }
  std::string next = CONTEST;
  next.replace(next.find("w1"), 2, "w2");
  next.replace(next.find("1767272400000"), 13, "1767283200000");
  manager.onEvents(parseJson(next));
  manager.onGroup("w2", Value::object({{"bandId", "rank_3"}, {"users", users}}));
  game.later(4);
  manager.onFinalReward("w2", parseJson(R"({"position": 3})"));
  EXPECT_EQ(manager.getCurrentRank(), 2) << "the last one falls by one";
}

}  // namespace
}  // namespace match
