#include <algorithm>

#include "gs/server/Clans.h"
#include "gs/server/People.h"

// Gifts among the members of a clan: one wishes for something, another gives it, and the first takes it.

namespace gs::server {
namespace {

constexpr size_t MOST_WISHES = 100;

// For its members only.
ClanCall clanOf(Call& call) {
  ClanCall clan(call);
  clan.require(clan.rules().updateData());
  return clan;
}

rt::Value wishesOf(rt::Value clan) {
  if (!clan["wishes"].isObject()) clan.set("wishes", rt::Value::object());
  return clan["wishes"];
}

rt::Value outcome(bool isDone) {
  return rt::Value::object({{"s", isDone}});
}

}  // namespace

rt::Value wishForGift(Call& call) {
  const ClanCall clan = clanOf(call);
  rt::Value wishes = wishesOf(clan.clan);
  // There is no "rid" for one too many.
  if (wishes.size() >= MOST_WISHES) return rt::Value::object();
  const std::string id = rt::join('g', call.server.now(), '-', call.server.random().below(1000000));
  wishes.set(id, rt::Value::object({{"by", clan.me}, {"type", call.body["type"]}, {"p", call.body["p"]}}));
  clan.clans.keep(clan.clan);
  call.server.say(People(call.server).nameOf(call.player), " wishes for \"", call.body["type"], '"');
  return rt::Value::object({{"rid", id}});
}

rt::Value fulfillWish(Call& call) {
  const ClanCall clan = clanOf(call);
  rt::Value wish = wishesOf(clan.clan)[call.body["rid"].text()];
  if (wish.isNone() || wish["by"] == clan.me || wish.has("from")) return outcome(false);
  wish.set("from", clan.me);
  clan.clans.keep(clan.clan);
  call.server.say(People(call.server).nameOf(call.player), " gives \"", wish["type"], '"');
  return outcome(true);
}

rt::Value acceptGift(Call& call) {
  const ClanCall clan = clanOf(call);
  rt::Value wishes = wishesOf(clan.clan), answer = outcome(true);
  const std::string id = call.body["rid"].text();
  const rt::Value gift = wishes[id];
  if (gift["by"] != clan.me || !gift.has("from")) return outcome(false);
  wishes.remove(id);
  clan.clans.keep(clan.clan);
  answer.set("a", gift);
  return answer;
}

rt::Value listWishes(Call& call) {
  return rt::Value::object({{"i", wishesOf(clanOf(call).clan)}});
}

}  // namespace gs::server
