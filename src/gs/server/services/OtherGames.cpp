#include "gs/server/Services.h"
#include "gs/server/SocialAccounts.h"

// What players are elsewhere: the ids that they have besides their social one, and how far they are in the
// publisher's other games, "games.json", by the games' names. There all players are alike.

namespace gs::server {
namespace {

enum IdentityReason { NO_IDENTIFIER = 2, NOT_CONNECTED = 5 };

// The account to which ids can be added.
rt::Value accountOf(Call& call) {
  const rt::Value account = SocialAccounts(call.server).find(call.player["social"].text());
  if (account.isNone()) throw Refusal(NOT_CONNECTED, "User must be socially connected");
  return account;
}

rt::Value identityOf(rt::Value account) {
  if (!account["ids"].isObject()) account.set("ids", rt::Value::object());
  return account["ids"];
}

}  // namespace

rt::Value showIdentities(Call& call) {
  rt::Value identities = rt::Value::object();
  for (const rt::Value& id : call.body["ids"].items())
    if (const rt::Value account = SocialAccounts(call.server).find(SocialAccounts::idOf(id.text())))
      identities.set(id.text(), identityOf(account));
  return identities;
}

rt::Value addIdentity(Call& call) {
  const rt::Value account = accountOf(call);
  rt::Value identity = identityOf(account);
  if (call.body["to"].text().empty()) throw Refusal(NO_IDENTIFIER, "There is no such id");
  identity.set(call.body["to"].text(), call.server.now());
  SocialAccounts(call.server).keep(account);
  return identity;
}

rt::Value deleteIdentity(Call& call) {
  const rt::Value account = accountOf(call);
  rt::Value identity = identityOf(account);
  if (!identity.remove(call.body["to"].text())) throw Refusal(NO_IDENTIFIER, "There is no such id");
  SocialAccounts(call.server).keep(account);
  return identity;
}

rt::Value showOtherGame(Call& call) {
  const rt::Value& state = call.server.world("games")[call.body["gid"].text()];
  return state.isNone() ? rt::Value::object() : rt::Value::object({{"userState", state}});
}

// A task is done by having the "game" that it names.
rt::Value checkOtherGames(Call& call) {
  rt::Value tasks = rt::Value::list();
  for (const rt::Value& task : call.body["achievements"].items())
    tasks.push(rt::Value::object(
        {{"id", task["id"]}, {"completed", call.server.world("games").has(task["game"].text())}}));
  return rt::Value::object({{"achievements", tasks}});
}

}  // namespace gs::server
