#include "gs/server/Services.h"
#include "gs/server/SocialAccounts.h"
#include "runtime/core/Log.h"
#include "runtime/core/Text.h"

// What players are offered: "promotions.json" has the "events" and the "triggers" that bring them, and
// pictures lie in the folder "promotions". What a player has seen and done is in their record, so that
// nothing begins anew. "codes.json" has what codes bring.

namespace gs::server {
namespace {

// Whose answer got lost asks once more, perhaps some days later, and their game knows what was given already.
// In milliseconds.
constexpr double ASKS_AGAIN = 7 * 86400000.0;

// What was seen and bought on one device counts on all that are logged in to the same account.
struct Asker {
  explicit Asker(Call& call)
      : server(call.server),
        player(server.player(call.body["client"].text())),
        account(SocialAccounts(server).find(player["social"].text())) {}
  // Absent for nobody.
  rt::Value promotions() const {
    rt::Value owner = account.isObject() ? account : player;
    if (owner.isObject() && !owner["promotions"].isObject()) owner.set("promotions", rt::Value::object());
    return owner["promotions"];
  }
  void keep() const { account.isObject() ? SocialAccounts(server).keep(account) : server.keep(player); }

  GameServer& server;
  const rt::Value player, account;
};

rt::Value partOf(rt::Value record, const char* name) {
  if (!record[name].isObject()) record.set(name, rt::Value::object());
  return record[name];
}

void addOne(rt::Value counts, const std::string& id) {
  counts.set(id, counts[id].integer() + 1);
}

// Descriptions name files of this folder.
void addAddress(rt::Value description, const std::string& server) {
  for (const char* key : {"url", "hitUrl", "overUrl", "bgImg"}) {
    const std::string& file = description[key].text();
    if (!file.empty() && file.find("://") == std::string::npos)
      description.set(key, rt::join(server, "/promotions/", file));
  }
  for (const rt::Value& asset : description["assets"].items()) addAddress(asset, server);
  if (description["deactivateBtn"].isObject()) addAddress(description["deactivateBtn"], server);
}

}  // namespace

rt::Value offerPromotions(Call& call) {
  const rt::Value known = Asker(call).promotions();
  if (known.isNone()) return {};
  const rt::Value& world = call.server.world("promotions");
  rt::Value offer = world.isObject() ? world.clone() : rt::Value::object();
  const rt::Value events = offer["events"];
  for (const auto& [id, event] : events.members()) {
    rt::Value own = event;
    if (own["popup"].isObject()) addAddress(own["popup"], call.body["server"].text());
    if (!own["runTime"] || !known["ends"][id]) continue;
    own.set("ts", known["ends"][id]);
    own.remove("runTime");
  }
  offer.set("user", rt::Value::object({{"total", known["total"]},
                                       {"cooldowns", known["cooldowns"]},
                                       {"completes", known["completes"]}}));
  return offer;
}

rt::Value notePromotionSeen(Call& call) {
  const Asker asker(call);
  const rt::Value known = asker.promotions();
  if (known.isNone()) return {};
  const std::string& id = call.body["id"].text();
  addOne(partOf(known, "total"), id);
  partOf(known, "cooldowns").set(id, call.body["ts"]);
  const rt::Value& runTime = call.server.world("promotions")["events"][id]["runTime"];
  rt::Value ends = partOf(known, "ends");
  if (runTime && !ends.has(id)) ends.set(id, call.body["ts"].number() + runTime.number());
  asker.keep();
  return rt::Value::object();
}

rt::Value notePromotionCompleted(Call& call) {
  const Asker asker(call);
  const rt::Value known = asker.promotions();
  if (known.isNone()) return {};
  addOne(partOf(known, "completes"), call.body["id"].text());
  asker.keep();
  return rt::Value::object();
}

// Each player can use a code once, however it is written, and on whichever device.
rt::Value redeemCode(Call& call) {
  std::string code = rt::lowerCase(call.body["code"].text());
  std::erase(code, ' ');
  const rt::Value& gifts = call.server.world("codes")[code];
  if (code.empty() || !gifts.isObject()) return rt::Value::object({{"code", code}});
  const SocialAccounts accounts(call.server);
  rt::Value used = partOf(call.player, "codes"), account = accounts.find(call.player["social"].text());
  const bool isUsedHere = used.has(code), isUsedElsewhere = !isUsedHere && account["codes"].has(code);
  if (isUsedElsewhere || (isUsedHere && call.server.now() - used[code].number() > ASKS_AGAIN))
    return rt::Value::object({{"code", code}, {"success_state", "err_used"}, {"items", rt::Value::list()}});
  if (!isUsedHere) used.set(code, call.server.now());
  call.server.keep(call.player);
  if (account.isObject()) {
    partOf(account, "codes").set(code, used[code]);
    accounts.keep(account);
  }
  return rt::Value::object(
      {{"code", code}, {"group", gifts["group"]}, {"success_state", "success"}, {"items", gifts["items"]}});
}

}  // namespace gs::server
