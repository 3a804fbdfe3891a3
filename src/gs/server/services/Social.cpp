#include "gs/core/DataUtils.h"
#include "gs/core/SocialUtils.h"
#include "gs/server/JoinedState.h"
#include "gs/server/Services.h"
#include "gs/server/SocialAccounts.h"
#include "runtime/core/Numbers.h"

// A player's game and their account on the network of friends. Whoever logs in goes on from where they have
// come furthest, on this device or on another one.

namespace gs::server {
namespace {

constexpr const char* ACCESS_TOKEN = "fbAccessToken";
// What a player gets once, and what they were offered.
constexpr const char* GIVEN[] = {"gifts", "codes", "promotions"};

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

// The changes that bring the state and the account to where the further of both is.
rt::Value meet(Call& call, const std::string& id, const rt::Value& state, bool isAnew = false) {
  const SocialAccounts accounts(call.server);
  rt::Value account = accounts.findOrMake(id);
  rt::Value changes = rt::Value::list();
  if (state.isObject()) {
    const rt::Value user =
        markNewcomer(call, account, state["u"], isAnew ? state["u"] : joined(state["u"], account["user"]));
    changes = DataUtils::getDelta(rt::Value::object({{"u", state["u"]}}), rt::Value::object({{"u", user}}));
    // The one player's own device keeps it.
    if (!call.server.isForOnePlayer()) account.set("user", user);
  }
  accounts.keep(account);
  return changes;
}

rt::Value connect(Call& call, const rt::Value& state, const rt::Value& params) {
  const std::string network = params["n"].text(), networkId = rt::toText(params["i"]);
  const std::string id = SocialAccounts::idOf(SocialUtils::getSocialId(network, networkId).value_or(""));
  if (id.empty() || !isOwner(call, id)) return {};
  rt::Value changes = meet(call, id, state, static_cast<bool>(params["r"]));
  changes.push(rt::Value::list({"social", rt::Value::object({{"connected", true},
                                                             {"network", network},
                                                             {"networkId", SocialAccounts::bareId(id)}})}));
  call.player.set("social", id);
  call.server.keep(call.player);
  const SocialAccounts accounts(call.server);
  rt::Value account = accounts.findOrMake(id);
  for (const char* each : GIVEN)
    if (call.player.has(each)) account.set(each, more(account[each], call.player[each]));
  accounts.keep(account);
  return changes;
}

rt::Value disconnect(Call& call, const rt::Value& state) {
  if (const std::string id = call.player["social"].text(); !id.empty()) {
    // What was done here stays theirs.
    meet(call, id, state);
    call.player.remove("social");
    call.server.keep(call.player);
  }
  return rt::Value::list({rt::Value::list({"social"})});
}

// A game that believes to be connected, and isn't, hears so and can log in again.
rt::Value sync(Call& call, const rt::Value& state) {
  const std::string id = call.player["social"].text();
  return id.empty() ? disconnect(call, state) : meet(call, id, state);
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
  const std::string id = call.player["social"].text();
  if (!id.empty() && !call.server.isForOnePlayer()) meet(call, id, state);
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
