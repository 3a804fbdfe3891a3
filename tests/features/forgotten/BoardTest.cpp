// What a board of the forgotten levels knows of ranks and prizes, and how it shows them.

#include "app/NotificationType.h"
#include "features/competitions/GSLeaderBoardController.h"
#include "features/forgotten/EOCLeaderboardInstance.h"
#include "features/forgotten/LeaderBoardTabElement.h"
#include "features/forgotten/SocialPanelLeaderboardTab.h"
#include "features/profile/PlayerFixture.h"
#include "runtime/core/Json.h"

namespace match {
namespace {

using rt::parseJson;
using rt::Value;

struct PlayersBoard : PlayerFixture {
  PlayersBoard() { user->user_leaderboards.set("b", parseJson(R"({"score": 5, "stages": []})")); }
  void hear(NotificationType::Name event, const char* answer) const {
    bus->dispatchEventWith(event, false, parseJson(answer));
  }

  bool isOnline = true;
  rt::Ref<GSLeaderBoardController> boards = rt::make<GSLeaderBoardController>(*bus);
  rt::Ref<EOCLeaderboardInstance> board = rt::make<EOCLeaderboardInstance>(
      EOCLeaderboardInstance::Services{*bus, clock, *user, *boards, [this] { return isOnline; }},
      parseJson(R"({"id": "b", "endTime": 1, "rewards": [
          {"from": 0, "to": 1, "rewards": ["gold"]}, {"from": 9, "rewards": ["nobody"]},
          {"from": 5, "to": 7, "rewards": ["silver"]}]})"));
};

TEST_F(PlayersBoard, PaysTiersInTheirOrder) {
  const struct {
    int rank;
    const char* rewards;
  } cases[] = {{-1, "null"}, {0, R"(["gold"])"}, {1, R"(["silver"])"}, {2, R"(["silver"])"}, {3, "[]"}};
  for (const auto& [rank, rewards] : cases)
    EXPECT_EQ(rt::writeJson(board->getRewardbyRank(rank)), rewards) << rank;
}

TEST_F(PlayersBoard, TakesTheHigherCountUnlessItIsOffline) {
  const struct {
    int counted, told;
    bool isOnline;
    int score;
  } cases[] = {{5, 7, true, 7}, {9, 7, true, 9}, {5, 7, false, 5}};
  for (const auto& each : cases) {
    isOnline = each.isOnline;
    Value(user->user_leaderboards["b"]).set("score", each.counted);
    hear(NotificationType::ON_LEADERBOARD_USER_DATA,
         rt::join(R"({"leaderboardId": "b", "user": {"rank": 4, "score": )", each.told, "}}").c_str());
    EXPECT_EQ(board->score(), each.score);
    EXPECT_EQ(board->userData()["score"], each.score) << "both say the same";
  }
}

TEST_F(PlayersBoard, PutsThePlayerFirstAmongEquals) {
  hear(NotificationType::ON_LEADERBOARD_USER_DATA,
       R"({"leaderboardId": "b", "user": {"id": "me", "rank": 1, "score": 8}})");
  const struct {
    const char *users, *order;
  } cases[] = {
      {R"([{"id": "a", "rank": 0}, {"id": "b", "rank": 1}, {"id": "c", "rank": 1}, {"id": "me", "rank": 1}])",
       "a me c b "},
      {R"([{"id": "a", "rank": 0}, {"id": "me", "rank": 1}, {"id": "b", "rank": 1}])", "a me b "},
      {R"([{"id": "a", "rank": 0}, {"id": "b", "rank": 1}])", "a me "},
      {R"([{"id": "a", "rank": 0}])", "a "}};
  for (const auto& [users, order] : cases) {
    hear(NotificationType::ON_LEADERBOARD_TOP_USERS_FETCH,
         rt::join(R"({"leaderboardId": "b", "size": 10, "users": )", users, "}").c_str());
    std::string seen;
    for (const Value& each : board->topTenUsers().items()) seen += each["id"].text() + ' ';
    EXPECT_EQ(seen, order);
  }
  hear(NotificationType::ON_LEADERBOARD_TOP_USERS_FETCH,
       R"({"leaderboardId": "other", "size": 10, "users": []})");
  EXPECT_EQ(board->topTenUsers().size(), 1u) << "that was another board";
}

TEST(BoardRow, NamesEverybodyShortly) {
  const struct {
    const char *user, *name;
  } cases[] = {{R"({"id": "77"})", "Pomo77"},
               {R"({"id": "ca4821", "display": {"name": "TEMP_NAME_3"}})", "GUEST 4821"},
               {R"({"id": "7", "display": {"name": "TEMP_NAME_3"}})", "GUEST 7"},
               {R"({"id": "7", "display": {"name": "Maximilian Gold"}})", "Maximilian ..."},
               {R"({"id": "7", "display": {"name": "Андрей-Иван"}})", "Андрей-Иван"}};
  for (const auto& [user, name] : cases) EXPECT_EQ(LeaderBoardTabElement::nameOf(parseJson(user)), name);
}

TEST(BoardTab, SpreadsPrizesOverItsWidth) {
  const char* rows[] = {"150:100 ", "66:100 232:100 ", "0:113 143:113 286:113 "};
  for (size_t count = 1; count <= 3; ++count) {
    std::string places;
    for (const auto& tile : SocialPanelLeaderboardTab::arrange(count, 400))
      places += rt::join(tile.x, ':', tile.width, ' ');
    EXPECT_EQ(places, rows[count - 1]);
  }
}

}  // namespace
}  // namespace match
