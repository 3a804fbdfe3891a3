#include <algorithm>

#include "gs/core/MailTypes.h"
#include "gs/server/Services.h"
#include "gs/server/SocialAccounts.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "runtime/core/Numbers.h"

// Messages from player to player, and the gifts of those who run the game, which lie in "gifts.json". Each
// waits until the game has said that it's safe there. Friends write to each other's accounts, which any
// device of theirs can open.

namespace gs::server {
namespace {

constexpr std::string_view GIFT = "adminGift";
constexpr int NOT_ALLOWED = 1;
// So many letters of one player are known again.
constexpr size_t MOST_KNOWN = 100, LONGEST_LETTER_ID = 64;

bool contains(const rt::Value& list, const rt::Value& item) {
  return std::find(list.items().begin(), list.items().end(), item) != list.items().end();
}

// Games drop what they don't know, and it would count as given. It's told of once.
bool isSound(GameServer& server, const rt::Value& gift) {
  if (gift["id"].isText() && MailTypes::isGift(gift["subType"].text())) return true;
  rt::Value told = server.memory()["unknownGifts"];
  const std::string text = rt::writeJson(gift);
  if (!told.has(text)) rt::logError("gifts.json: no game knows ", text);
  told.set(text, true);
  server.memory().set("unknownGifts", told);
  return false;
}

// Those in the folder that this player hasn't got yet, on whichever device.
rt::Value giftsFor(Call& call) {
  rt::Value gifts = rt::Value::list();
  const rt::Value account = SocialAccounts(call.server).find(call.player["social"].text());
  for (const rt::Value& gift : call.server.world("gifts").items()) {
    const bool isMeant = !gift.has("to") || contains(gift["to"], call.player["id"]);
    const bool isGiven = contains(call.player["gifts"], gift["id"]) || contains(account["gifts"], gift["id"]);
    if (!isMeant || isGiven || !isSound(call.server, gift)) continue;
    rt::Value data = gift.clone();
    for (const char* own : {"id", "to", "subject"}) data.remove(own);
    gifts.push(rt::Value::object(
        {{"id", gift["id"]}, {"type", GIFT}, {"subject", gift["subject"]}, {"data", data}}));
  }
  return gifts;
}

// False when none of them was there.
bool remove(rt::Value owner, const rt::Value& ids) {
  rt::Value mail = rt::Value::list();
  for (const rt::Value& message : owner["mail"].items())
    if (!contains(ids, message["id"])) mail.push(message);
  if (mail.size() == owner["mail"].size()) return false;
  owner.set("mail", mail);
  return true;
}

void forget(Call& call, const rt::Value& ids) {
  const SocialAccounts accounts(call.server);
  rt::Value gifts = call.player["gifts"], account = accounts.find(call.player["social"].text()),
            shared = account["gifts"];
  bool isChanged = remove(account, ids);
  for (const rt::Value& gift : giftsFor(call).items()) {
    if (!contains(ids, gift["id"])) continue;
    gifts.push(gift["id"]);
    shared.push(gift["id"]);
    isChanged = true;
  }
  call.player.set("gifts", gifts);
  remove(call.player, ids);
  call.server.keep(call.player);
  if (!account.isObject() || !isChanged) return;
  account.set("gifts", shared);
  accounts.keep(account);
}

// What it holds is what its type says, once.
rt::Value letterOf(Call& call) {
  const rt::Value& letter = call.body;
  rt::Value data = letter["params"].isObject() ? letter["params"].clone() : rt::Value::object();
  data.set("type", letter["type"]);
  data.remove("amount");
  const rt::Value& social = call.player["social"];
  return rt::Value::object(
      {{"id", rt::join(call.server.now(), '-', call.server.random().below(1000000))},
       {"type", letter["type"]},
       {"subject", letter["subject"].text()},
       {"fromId", social ? rt::Value(SocialAccounts::bareId(social.text())) : call.player["id"]},
       {"data", data}});
}

void put(rt::Value owner, const rt::Value& message) {
  rt::Value mail = owner["mail"];
  mail.push(message);
  owner.set("mail", mail);
}

// Games send a letter again until they hear that it's here, under the same id.
bool hasCome(const Call& call) {
  return contains(call.player["sent"], call.body["id"]);
}

void remember(Call& call) {
  const std::string& id = call.body["id"].text();
  if (id.empty() || id.size() > LONGEST_LETTER_ID) return;
  rt::Value::List sent = call.player["sent"].items();
  sent.push_back(id);
  if (sent.size() > MOST_KNOWN) sent.erase(sent.begin());
  call.player.set("sent", std::move(sent));
  call.server.keep(call.player);
}

}  // namespace

// Whoever asks is the sender, whatever the message says.
rt::Value sendMessage(Call& call) {
  if (!MailTypes::isOfFriends(call.body["type"].text()))
    throw Refusal(NOT_ALLOWED, "Players can't send what only the game gives");
  if (hasCome(call)) return rt::Value::object();
  const SocialAccounts accounts(call.server);
  for (const rt::Value& each : call.body["target"].items()) {
    if (const rt::Value player = call.server.player(each.text()); !player.isNone()) {
      put(player, letterOf(call));
      call.server.keep(player);
      continue;
    }
    const std::string id = SocialAccounts::idOf(each.text());
    const bool isTest = !accounts.testFriend(id).isNone();
    const rt::Value account = isTest ? accounts.findOrMake(id) : accounts.find(id);
    if (account.isNone()) continue;
    put(account, letterOf(call));
    accounts.keep(account);
  }
  remember(call);
  return rt::Value::object();
}

// Lives come last: players can take only a few at a time, and nothing else is to wait behind them.
rt::Value listMessages(Call& call) {
  rt::Value::List all = giftsFor(call).items();
  rt::Value part = rt::Value::list(), ids = rt::Value::list();
  const rt::Value account = SocialAccounts(call.server).find(call.player["social"].text());
  for (const rt::Value& owner : {call.player, account})
    for (const rt::Value& message : owner["mail"].items()) all.push_back(message);
  std::ranges::stable_partition(all,
                                [](const rt::Value& message) { return message["type"] != MailTypes::LIFE; });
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
