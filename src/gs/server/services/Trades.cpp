#include <algorithm>
#include <cmath>

#include "gs/core/DataUtils.h"
#include "gs/server/People.h"
#include "gs/server/Services.h"
#include "runtime/core/Json.h"

// The board on which players post items for others to take, "trades.json". Whoever had one taken can get a
// prize.

namespace gs::server {
namespace {

constexpr double DAY = 86400000;
constexpr int MOST_CLAIMS = 5, MOST_POSTS = 10;
constexpr size_t ID_LENGTH = 12, MOST_SHOWN = 20;

enum TradeReason { BAD_ID = 1, TOO_MANY_POSTS, NOT_THERE, OWN_ITEM, NO_CLAIMS_LEFT, NO_PRIZE };

struct Board {
  explicit Board(Call& call)
      : server(call.server),
        player(call.player),
        me(People(server).idOf(player)),
        items(server.world("trades")) {
    if (!items.isObject()) items = rt::Value::object();
    own = DataUtils::objectOr(player["trades"]);
    // The day begins anew for everybody at once.
    if (const double today = std::floor(server.now() / DAY); own["day"] != today) {
      own.set("day", today);
      own.set("claims", 0);
    }
  }

  int left() const { return MOST_CLAIMS - own["claims"].integer(); }
  bool isFree(const rt::Value& item) const { return !item.isNone() && !item.has("to"); }

  template <class Wanted>
  rt::Value pick(const Wanted& isWanted, size_t most = SIZE_MAX) const {
    rt::Value picked = rt::Value::object();
    for (const auto& [id, item] : items.members())
      if (picked.size() < most && isWanted(item)) picked.set(id, item);
    return picked;
  }

  rt::Value refuse(TradeReason reason) const {
    return rt::Value::object({{"success", false}, {"error", static_cast<int>(reason)}});
  }
  rt::Value answer() {
    player.set("trades", own);
    server.keep(player);
    server.write("trades.json", rt::writeJson(items, 1));
    const double yesterday = server.now() - DAY;
    const rt::Value missed = pick([&](const rt::Value& item) {
      return isFree(item) && item["by"] == me && item["at"].number() < yesterday;
    });
    return rt::Value::object(
        {{"success", true},
         {"postCount", pick([&](const rt::Value& item) { return item["by"] == me; }).size()},
         {"lastClaimedPrizeDate", own["prize"].number()},
         {"missedClaimsItems", missed},
         {"claimableItems", left()},
         {"nextClaimableItemsReset", (own["day"].number() + 1) * DAY},
         {"maxDailyClaims", MOST_CLAIMS},
         {"maxItemClaims", 1}});
  }

  GameServer& server;
  rt::Value player;
  const std::string me;
  rt::Value items, own;
};

}  // namespace

rt::Value postItem(Call& call) {
  Board board(call);
  const std::string id = call.body["itemId"].text();
  if (id.size() != ID_LENGTH || board.items.has(id)) return board.refuse(BAD_ID);
  if (board.pick([&](const rt::Value& item) { return item["by"] == board.me; }).size() >= MOST_POSTS)
    return board.refuse(TOO_MANY_POSTS);
  board.items.set(id, rt::Value::object(
                          {{"type", call.body["itemTypeId"]}, {"by", board.me}, {"at", call.server.now()}}));
  call.server.say(People(call.server).nameOf(call.player), " offers \"", call.body["itemTypeId"], '"');
  return board.answer();
}

rt::Value claimItem(Call& call) {
  Board board(call);
  rt::Value item = board.items[call.body["itemId"].text()];
  if (!board.isFree(item)) return board.refuse(NOT_THERE);
  if (item["by"] == board.me) return board.refuse(OWN_ITEM);
  if (board.left() <= 0) return board.refuse(NO_CLAIMS_LEFT);
  item.set("to", board.me);
  board.own.set("claims", board.own["claims"].integer() + 1);
  const People people(call.server);
  call.server.say(people.nameOf(call.player), " takes \"", item["type"], "\" from ",
                  people.nameOf(people.find(item["by"].text())));
  rt::Value answer = board.answer();
  answer.set("item", item);
  return answer;
}

rt::Value claimTradePrize(Call& call) {
  Board board(call);
  const rt::Value sold =
      board.pick([&](const rt::Value& item) { return item["by"] == board.me && item.has("to"); });
  if (sold.size() == 0) return board.refuse(NO_PRIZE);
  for (const auto& [id, item] : sold.members()) board.items.remove(id);
  board.own.set("prize", call.server.now());
  rt::Value answer = board.answer();
  answer.set("prize", rt::Value::object({{"items", sold.size()}}));
  return answer;
}

rt::Value cancelItem(Call& call) {
  Board board(call);
  const std::string id = call.body["itemId"].text();
  if (!board.isFree(board.items[id]) || board.items[id]["by"] != board.me) return board.refuse(NOT_THERE);
  board.items.remove(id);
  return board.answer();
}

rt::Value listItems(Call& call) {
  Board board(call);
  const rt::Value::List& friends = call.body["friends"].items();
  const auto isFriends = [&](const rt::Value& item) {
    return std::ranges::find(friends, item["by"]) != friends.end();
  };
  rt::Value answer = board.answer();
  answer.set("friendItems",
             board.pick([&](const rt::Value& item) { return board.isFree(item) && isFriends(item); }));
  answer.set("randomItems", board.pick(
                                [&](const rt::Value& item) {
                                  return board.isFree(item) && item["by"] != board.me && !isFriends(item);
                                },
                                MOST_SHOWN));
  return answer;
}

rt::Value countPosts(Call& call) {
  return Board(call).answer();
}

}  // namespace gs::server
