#include "gs/server/Services.h"
#include "runtime/core/Log.h"
#include "runtime/core/Text.h"

// What players are offered: "promotions.json" has the "events" and the "triggers" that bring them, and
// pictures lie in the folder "promotions". What a player has seen and done is in their record, so that
// nothing begins anew. "codes.json" has what codes bring.

namespace gs::server {
namespace {

// Whose game has ended before the answer came asks once more, and knows what was given already. In
// milliseconds.
constexpr double ASKS_AGAIN = 600000;

rt::Value promotionsOf(Call& call) {
  rt::Value player = call.server.player(call.body["client"].text());
  if (player.isObject() && !player["promotions"].isObject()) player.set("promotions", rt::Value::object());
  return player["promotions"];
}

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
  const rt::Value known = promotionsOf(call);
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
  rt::Value known = promotionsOf(call);
  if (known.isNone()) return {};
  const std::string& id = call.body["id"].text();
  addOne(partOf(known, "total"), id);
  partOf(known, "cooldowns").set(id, call.body["ts"]);
  const rt::Value& runTime = call.server.world("promotions")["events"][id]["runTime"];
  rt::Value ends = partOf(known, "ends");
  if (runTime && !ends.has(id)) ends.set(id, call.body["ts"].number() + runTime.number());
  call.server.keep(call.server.player(call.body["client"].text()));
  return rt::Value::object();
}

rt::Value notePromotionCompleted(Call& call) {
  const rt::Value known = promotionsOf(call);
  if (known.isNone()) return {};
  addOne(partOf(known, "completes"), call.body["id"].text());
  call.server.keep(call.server.player(call.body["client"].text()));
  return rt::Value::object();
}

// Each player can use a code once, however it is written.
rt::Value redeemCode(Call& call) {
  std::string code = rt::lowerCase(call.body["code"].text());
  std::erase(code, ' ');
  const rt::Value& gifts = call.server.world("codes")[code];
  if (code.empty() || !gifts.isObject()) return rt::Value::object({{"code", code}});
  rt::Value used = partOf(call.player, "codes");
  if (used.has(code) && call.server.now() - used[code].number() > ASKS_AGAIN)
    return rt::Value::object({{"code", code}, {"success_state", "err_used"}, {"items", rt::Value::list()}});
  if (!used.has(code)) used.set(code, call.server.now());
  call.server.keep(call.player);
  return rt::Value::object(
      {{"code", code}, {"group", gifts["group"]}, {"success_state", "success"}, {"items", gifts["items"]}});
}

}  // namespace gs::server
