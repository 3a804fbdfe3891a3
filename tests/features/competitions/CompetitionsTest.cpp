// Who asks the server for competitions and boards, and who hears of the answers.

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "features/competitions/GSLeaderBoardController.h"
#include "features/competitions/PVPDataManager.h"
#include "features/profile/PlayerFixture.h"
#include "gs/di/Service.h"
#include "runtime/core/Json.h"

namespace match {
namespace {

using rt::parseJson;
using rt::Value;

// Answers each operation as the test has written down; others never.
struct Server : gs::AsyncOpManager {
  rt::Ref<gs::AsyncOpHandler> asyncOp(std::string_view name, const Value& params,
                                      Callback callback) override {
    asked += rt::join(name, ' ', params["eventId"].text(), params["leaderboardId"].text(), '\n');
    if (answers.has(name)) callback(Value::object({{"r", answers[name]}}));
    return {};
  }
  std::string asked;
  Value answers = Value::object();
};
const rt::Class& SERVER = gs::service<Server>("test.CompetitionServer");

struct Owner : PVPEventOwner {
  bool wantsGroup(const std::string& id) const override { return id != known; }
  void onEvents(const Value& events) override {
    for (const auto& [id, event] : events.members()) heard += id + ' ';
  }
  void onGroup(const std::string& id, const Value&) override { heard += id + ":group "; }
  void onIntermediateRewards(const std::string& id, const Value&) override { heard += id + ":prize "; }
  void onFinalReward(const std::string& id, const Value& reward) override {
    heard += rt::join(id, ":place", reward["position"].integer(), ' ');
  }
  void onFailure(const std::function<void()>& call) override { again = call; }
  std::string heard, known;
  std::function<void()> again;
};

struct Competitions : PlayerFixture {
  Competitions()
      : PlayerFixture({}, Value::object({{"com.orvo.gs.async.AsyncOpManager", "test.CompetitionServer"}})) {
    manager->init();
    manager->setEnabled(true);
    for (const auto event :
         {NotificationType::PVP_EVENT_UPDATE, NotificationType::ON_LEADERBOARD_GET_LEADERBOARD,
          NotificationType::ON_LEADERBOARD_GET_LEADERBOARD_FAILDED, NotificationType::ON_LEADERBOARD_UPDATED,
          NotificationType::ON_LEADERBOARD_USER_DATA})
      bus->on(event, *bus, [this](rt::Event& sent) {
        const Value& isFinal = sent.data()["finalReward"];
        told += rt::join(sent.type(), isFinal.isNone() ? "" : rt::writeJson(isFinal), ' ');
      });
  }
  Server& server() { return dynamic_cast<Server&>(*gs::GS::api().service<gs::AsyncOpManager>()); }
  void answer(const char* operation, const char* reply) { server().answers.set(operation, parseJson(reply)); }
  // Everything that is asked for from now on until all is quiet.
  std::string asked() {
    for (int i = 0; i < 5; ++i) pass();
    return std::exchange(server().asked, {});
  }
  std::string news() { return std::exchange(told, {}); }

  bool isOnline = true;
  std::string told;
  Owner race, collection;
  rt::Ref<PVPDataManager> manager =
      rt::make<PVPDataManager>(PVPDataManager::Services{*bus, questions, *user, [this] { return isOnline; }});
};

TEST_F(Competitions, AreAskedForOnceAndToldToTheirOwners) {
  manager->getPVPEvents();
  EXPECT_EQ(asked(), "") << "nobody wants them";
  manager->join(PVPDataManager::RACE, race);
  manager->join(PVPDataManager::COLLECTION, collection);
  for (const bool isOff : {true, false}) {
    manager->setEnabled(!isOff);
    isOnline = isOff;
    manager->getPVPEvents();
    EXPECT_EQ(asked(), "") << isOff;
  }
  isOnline = true;

  user->user_game_data.unlocked_level_id = 20;
  user->user_pvp.race_event_id = "late";
  user->user_pvp.race_lvl_start = 1000;
  answer("pvp.getEvents", R"({"events": {
      "w1": {"type": "collection", "clientExpr": "user.user_pvp.collection_pieces.w1", "minLevel": 19},
      "w2": {"type": "collection", "clientExpr": "user.user_pvp.collection_pieces.w2", "minLevel": 20},
      "r1": {"type": "race", "clientExpr": "user.user_pvp.race_levels_won.r1"},
      "late": {"type": "race", "clientExpr": "user.user_pvp.race_levels_won.late", "levelBeforeEOC": 5},
      "boss": {"type": "grulok", "clientExpr": "user.user_collaborative.grulok_stars.boss"}}})");
  answer("pvp.getGroup", R"({"eventId": "w1", "group": {"users": {"a": {"currentVal": 1}}}, "rewards": []})");
  manager->getPVPEvents();
  manager->getPVPEvents();
  EXPECT_EQ(asked(), "pvp.getEvents \npvp.getGroup w1\npvp.getGroup r1\n");
  EXPECT_EQ(collection.heard, "w1 w2 w1:group w1:group ");
  EXPECT_EQ(race.heard, "r1 late ");
  EXPECT_EQ(news(), "pvpEventUpdatefalse ") << "the second one said the same";
  EXPECT_EQ(rt::writeJson(state()["user"]["user_pvp"]["collection_pieces"]), R"({"w1":0,"w2":0})");
  EXPECT_EQ(rt::writeJson(state()["user"]["user_pvp"]["pvp_events_rank"]), "[1]");
  EXPECT_EQ(state()["user"]["user_collaborative"]["grulokRank"].size(), 0u);

  user->user_pvp.collection_pieces.set("w1", 7);
  bus->dispatchEventWith(NotificationType::GS_STATE_CHANGED);
  EXPECT_EQ(asked(), "pvp.getGroup w1\npvp.getGroup r1\n");
  EXPECT_EQ(news(), "");
  collection.known = "w1";
  bus->dispatchEventWith(NotificationType::GS_STATE_CHANGED);
  EXPECT_EQ(asked(), "pvp.getGroup r1\n");
  collection.heard.clear();
  answer("pvp.claimReward",
         R"({"eventId": "w1", "rewards": [{"type": "coins"}], "reward": {"position": 2}})");
  manager->claimPVPReward("w1");
  manager->claimPVPReward("w1");
  EXPECT_EQ(asked(), "pvp.claimReward w1\n");
  EXPECT_EQ(collection.heard, "w1:prize w1:place2 ");
  EXPECT_EQ(news(), "pvpEventUpdatetrue ");

  answer("pvp.updateScore", R"({"error": 6})");
  manager->updatePVPScore("w1");
  EXPECT_EQ(asked(), "pvp.updateScore w1\n");
  ASSERT_TRUE(collection.again);
  collection.again();
  EXPECT_EQ(asked(), "pvp.updateScore w1\n");
  manager->updatePVPScore("boss");
  EXPECT_EQ(asked(), "") << "he has no owner";
}

TEST_F(Competitions, FillTheBoards) {
  const auto boards = rt::make<GSLeaderBoardController>(*bus);
  answer("ldrbd.getBoards", R"({"error": 8})");
  for (int i = 0; i < 2; ++i) boards->fetchLeaderBoards();
  EXPECT_EQ(asked(), "ldrbd.getBoards \n");
  answer("ldrbd.getBoards", R"({"leaderboards": {"b1": {"id": "other", "endTime": 5}}})");
  boards->fetchLeaderBoards();
  asked();
  EXPECT_EQ(news(), "onLeaderboardGetLeaderboardFailed onLeaderboardGetLeaderboard ");
  EXPECT_EQ(rt::writeJson(boards->getLeaderBoardById("b1")), R"({"id":"b1","endTime":5})");
  EXPECT_TRUE(boards->getLeaderBoardById("b2").isNull());

  int settled = 0;
  const auto update = [&](const char* reply) {
    answer("ldrbd.update", reply);
    boards->updateLeaderBoard("b1", [&] { ++settled; });
    const std::string all = asked() + asked();
    return std::count(all.begin(), all.end(), '\n');
  };
  EXPECT_EQ(update(R"({"error": 7})"), 5);
  EXPECT_EQ(update(R"({"error": 7})"), 1);
  EXPECT_EQ(update(R"({"user": {"rank": 3}})"), 1);
  EXPECT_EQ(update(R"({"error": 2})"), 1) << "that won't change";
  EXPECT_EQ(update(R"({"error": 7})"), 5);
  EXPECT_EQ(news(), "onLeaderboardUpdated ");
  EXPECT_EQ(settled, 5) << "each of them once, whatever has become of it";
}

}  // namespace
}  // namespace match
