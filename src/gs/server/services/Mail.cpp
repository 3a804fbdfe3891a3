#include <algorithm>

#include "gs/server/Services.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"

// Messages from player to player, and the gifts of those who run the game, which lie in "gifts.json". Each
// waits until the game has said that it's safe there.

namespace gs::server {
namespace {

constexpr std::string_view GIFT = "adminGift";
constexpr int NOT_ALLOWED = 1;

bool contains(const rt::Value& list, const rt::Value& item) {
  return std::find(list.items().begin(), list.items().end(), item) != list.items().end();
}

// Those in the folder that this player hasn't got yet.
rt::Value giftsFor(Call& call) {
  rt::Value gifts = rt::Value::list();
  for (const rt::Value& gift : call.server.world("gifts").items()) {
    const bool isMeant = !gift.has("to") || contains(gift["to"], call.player["id"]);
    if (!gift["id"].isText() || !isMeant || contains(call.player["gifts"], gift["id"])) continue;
    rt::Value data = gift.clone();
    for (const char* own : {"id", "to", "subject"}) data.remove(own);
    gifts.push(rt::Value::object(
        {{"id", gift["id"]}, {"type", GIFT}, {"subject", gift["subject"]}, {"data", data}}));
  }
  return gifts;
}

void forget(Call& call, const rt::Value& ids) {
  rt::Value mail = rt::Value::list(), gifts = call.player["gifts"];
  for (const rt::Value& message : call.player["mail"].items())
    if (!contains(ids, message["id"])) mail.push(message);
  for (const rt::Value& gift : giftsFor(call).items())
    if (contains(ids, gift["id"])) gifts.push(gift["id"]);
  call.player.set("mail", mail);
  call.player.set("gifts", gifts);
  call.server.keep(call.player);
}

}  // namespace

// Whoever asks is the sender, whatever the message says.
rt::Value sendMessage(Call& call) {
  const rt::Value& letter = call.body;
  if (letter["type"] == GIFT) throw Refusal(NOT_ALLOWED, "Players can't send what only the game gives");
  for (const rt::Value& each : letter["target"].items()) {
    rt::Value receiver = call.server.player(each.text());
    if (receiver.isNone()) continue;
    const std::string id = rt::join(call.server.now(), '-', call.server.random().below(1000000));
    rt::Value mail = receiver["mail"];
    mail.push(rt::Value::object({{"id", id},
                                 {"type", letter["type"]},
                                 {"subject", letter["subject"]},
                                 {"fromId", call.player["id"]},
                                 {"data", letter["params"]}}));
    receiver.set("mail", mail);
    call.server.keep(receiver);
  }
  return rt::Value::object();
}

rt::Value listMessages(Call& call) {
  rt::Value all = giftsFor(call), part = rt::Value::list(), ids = rt::Value::list();
  for (const rt::Value& message : call.player["mail"].items()) all.push(message);
  const auto first = static_cast<size_t>(std::max(call.body["offset"].integer(), 0));
  const auto most = static_cast<size_t>(std::max(call.body["max"].integer(), 0));
  for (size_t i = first; i < all.size() && part.size() < most; ++i) {
    part.push(all[i]);
    ids.push(all[i]["id"]);
  }
  if (call.body["clear"]) forget(call, ids);
  return rt::Value::object({{"messages", part}});
}

rt::Value deleteMessages(Call& call) {
  forget(call, call.body["ids"]);
  return rt::Value::object();
}

}  // namespace gs::server
