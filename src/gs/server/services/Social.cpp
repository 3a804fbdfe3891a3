#include <algorithm>

#include "gs/core/DataUtils.h"
#include "gs/core/SocialUtils.h"
#include "gs/server/JoinedState.h"
#include "gs/server/Services.h"
#include "gs/server/SocialAccounts.h"
#include "runtime/core/Numbers.h"

// A player's game and their account on the network of friends. Whoever logs in goes on from where they have
// come furthest, on this device or on another one.
//
// A game that was played without an account goes into that of whoever logs in, and is theirs from the first
// level that they begin there. It stays so when they log out: the next one to log in finds their own game,
// not this one. Who has none yet goes on with this one, as it may be the same player with a new account.
// Whoever logs out without having played finds all as it was.

namespace gs::server {
namespace {

constexpr const char* ACCESS_TOKEN = "fbAccessToken";
// What a player gets once, and what they were offered.
constexpr const char* GIVEN[] = {"gifts", "codes", "promotions"};

std::string accountIn(const rt::Value& network, const rt::Value& networkId) {
  return SocialAccounts::idOf(SocialUtils::getSocialId(network.text(), rt::toText(networkId)).value_or(""));
}

// The account that a game names as its own, logged in or not.
std::string accountOf(const rt::Value& state) {
  return accountIn(state["social"]["network"], state["social"]["networkId"]);
}

// The answer to a login may get lost: then the game still is what it was before.
std::string loggedIn(const Call& call, const rt::Value& state) {
  const std::string& id = call.player["social"].text();
  const bool isKnownThere = !state.isObject() || (state["social"]["connected"] && accountOf(state) == id);
  return isKnownThere ? id : "";
}

// It grows with each level that is begun, and each thing that is bought.
int deedsIn(const rt::Value& state) {
  const rt::Value& record = state["u"]["gsUser"];
  int deeds = record["stats"]["attempts"].integer();
  for (const auto& [name, thing] : record["consumables"].members()) deeds += thing["purchaseCount"].integer();
  return deeds;
}

// Somebody has logged in where another game was, and done nothing there since.
bool isVisit(const rt::Value& state) {
  const rt::Value& social = state["social"];
  return social["connected"] && social["deeds"] && social["deeds"] == deedsIn(state);
}

// Whose game it is; "" for nobody's. Anybody can name any account, so it's believed only where its player was
// logged in.
std::string ownerOf(const Call& call, const rt::Value& state) {
  const std::string id = accountOf(state);
  const rt::Value::List& known = call.player["logins"].items();
  const bool isKnown = call.player["social"] == id || std::ranges::find(known, id) != known.end();
  return isKnown && !isVisit(state) ? id : "";
}

bool isOwner(Call& call, const std::string& id) {
  const std::string token = call.server.memory()["tokens"][call.player["id"].text()].text();
  return call.player["page"] == id || SocialAccounts(call.server).isOpenedBy(id, token);
}

bool hasBeenWelcomed(const rt::Value& user) {
  return static_cast<bool>(user["user"]["user_game_data"]["webTransition"]["reward_claimed"]);
}

// Who has played in a browser is welcomed on their first phone. Whichever of two states wins, that it has
// happened stays known.
rt::Value markNewcomer(Call& call, rt::Value account, const rt::Value& here, const rt::Value& user) {
  if (hasBeenWelcomed(here) || hasBeenWelcomed(account["user"])) account.set("isWelcomed", true);
  const bool isWelcomed = bool(account["isWelcomed"]), isDue = account["page"] && !call.player["page"];
  if (!user["user"]["user_game_data"].isObject() || (!isWelcomed && !isDue)) return user;
  rt::Value marked = user.clone(), progress = marked["user"]["user_game_data"];
  progress.set("webTransition",
               rt::Value::object({{"pending_reward", !isWelcomed}, {"reward_claimed", isWelcomed}}));
  return marked;
}

// The changes that bring the state and the account to where the further of both is. `own` is what is theirs
// of the state.
rt::Value meet(Call& call, const std::string& id, const rt::Value& state, const rt::Value& own,
               bool isAnew = false) {
  const SocialAccounts accounts(call.server);
  rt::Value account = accounts.findOrMake(id);
  rt::Value changes = rt::Value::list();
  if (state.isObject()) {
    const rt::Value user =
        markNewcomer(call, account, own, isAnew ? own : joined(own, account["user"], call.server.now()));
    changes = DataUtils::getDelta(rt::Value::object({{"u", state["u"]}}), rt::Value::object({{"u", user}}));
    // The one player's own device keeps it.
    if (!call.server.isForOnePlayer()) account.set("user", user);
  }
  accounts.keep(account);
  return changes;
}

void shareGiven(const Call& call, const std::string& id) {
  const SocialAccounts accounts(call.server);
  rt::Value account = accounts.findOrMake(id);
  for (const char* each : GIVEN)
    if (call.player.has(each)) account.set(each, more(account[each], call.player[each]));
  accounts.keep(account);
}

rt::Value connect(Call& call, const rt::Value& state, const rt::Value& params) {
  const std::string id = accountIn(params["n"], params["i"]), owner = ownerOf(call, state);
  if (id.empty() || !isOwner(call, id)) return {};
  const rt::Value known = SocialAccounts(call.server).find(id)["user"];
  const bool isOthers = !owner.empty() && owner != id;
  if (isOthers) {
    meet(call, owner, state, state["u"]);
    shareGiven(call, owner);
    if (known.isObject())
      for (const char* each : GIVEN) call.player.remove(each);
    // Whoever asks for one again now is somebody else.
    for (const auto& [code, time] : call.player["codes"].clone().members())
      rt::Value(call.player["codes"]).set(code, 0);
  }
  // Whoever goes on with another's game has it in their account once the game has heard of that.
  const rt::Value own = isOthers ? known : state["u"];
  rt::Value changes =
      own.isObject() ? meet(call, id, state, own, static_cast<bool>(params["r"])) : rt::Value::list();
  rt::Value social = rt::Value::object(
      {{"connected", true}, {"network", params["n"]}, {"networkId", SocialAccounts::bareId(id)}});
  // It may be the wrong account.
  if (owner.empty() && deedsIn(state) > 0 && !call.server.isForOnePlayer()) {
    call.player.set("before", known.isObject() ? state["u"] : rt::Value(nullptr));
    social.set("deeds", deedsIn(DataUtils::applyDelta(state, changes)));
  }
  changes.push(rt::Value::list({"social", social}));
  call.player.set("social", id);
  call.server.keep(call.player);
  shareGiven(call, id);
  return changes;
}

rt::Value disconnect(Call& call, const rt::Value& state) {
  if (const std::string id = call.player["social"].text(); !id.empty()) {
    // What was done here stays theirs.
    if (!loggedIn(call, state).empty()) meet(call, id, state, state["u"]);
    call.player.set("logins", more(call.player["logins"], rt::Value::list({id})));
    call.player.remove("social");
    call.server.keep(call.player);
  }
  rt::Value changes = rt::Value::list();
  if (const rt::Value& before = call.player["before"]; isVisit(state) && before.isObject())
    changes = DataUtils::getDelta(rt::Value::object({{"u", state["u"]}}), rt::Value::object({{"u", before}}));
  // After a crash the game may go on from a state that isn't known here. It stays whose it is.
  const bool isOwned = !state.isObject() || !ownerOf(call, state).empty();
  const bool isKept = isOwned && !call.server.isForOnePlayer();
  changes.push(isKept ? rt::Value::list({"social.connected", false}) : rt::Value::list({"social"}));
  return changes;
}

// A game that believes to be connected, and isn't, hears so and can log in again.
rt::Value sync(Call& call, const rt::Value& state) {
  const std::string id = loggedIn(call, state);
  return id.empty() ? disconnect(call, state) : meet(call, id, state, state["u"]);
}

}  // namespace

void hearToken(Call& call, const rt::Value& client) {
  if (!client.isObject()) return;
  rt::Value tokens =
      call.server.memory()["tokens"].isObject() ? call.server.memory()["tokens"] : rt::Value::object();
  tokens.set(call.player["id"].text(), client["arbitrary"][ACCESS_TOKEN]);
  call.server.memory().set("tokens", tokens);
}

void keepInAccount(Call& call, const rt::Value& state) {
  const std::string id = loggedIn(call, state);
  if (!id.empty() && !call.server.isForOnePlayer()) meet(call, id, state, state["u"]);
}

rt::Value changeAccount(Call& call, const rt::Value& state) {
  const std::string& name = call.body["an"].text();
  // It may come with this very request.
  hearToken(call, call.body["_"]["h"]);
  if (name == "_sc") return connect(call, state, call.body["ap"]);
  if (name == "_ss") return sync(call, state);
  if (name == "_sd") return disconnect(call, state);
  return {};
}

}  // namespace gs::server
