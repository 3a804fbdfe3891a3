#include "gs/server/Services.h"
#include "runtime/core/Log.h"

// A player's mail addresses. An address is proved by a code that is sent there: into the folder "letters".
// Accounts are known by a number, the addresses' owners lie in "accounts.json".

namespace gs::server {
namespace {

enum AccountReason {
  AUTHORIZED = 1,
  NOT_PENDING,
  NOT_AUTHORIZED,
  NO_ACTIVE,
  IS_ACTIVE,
  WRONG_CODE = 7,
  TOO_MANY,
  NO_ADDRESS
};
constexpr int MOST_TRIES = 5;

// "a" the active one, "aa" those that are proved, "pa" those that wait for their code.
rt::Value accountsOf(Call& call) {
  if (!call.player["accounts"].isObject()) {
    call.player.set("accounts", rt::Value::object({{"a", nullptr},
                                                   {"aa", rt::Value::object()},
                                                   {"pa", rt::Value::object()},
                                                   {"codes", rt::Value::object()}}));
  }
  return call.player["accounts"];
}

std::string idOf(Call& call) {
  const std::string& address = call.body["e"].text();
  const size_t at = address.find('@');
  if (at == 0 || at == std::string::npos || at + 1 == address.size())
    throw Refusal(NO_ADDRESS, "That is no mail address");
  // The same for every player who proves it.
  uint32_t number = 2166136261u;
  for (const unsigned char letter : address) number = (number ^ letter) * 16777619u;
  return std::to_string(number);
}

rt::Value told(Call& call, const std::string& id = {}) {
  const rt::Value accounts = accountsOf(call);
  call.server.keep(call.player);
  rt::Value answer = rt::Value::object(
      {{"a", accounts["a"]}, {"aa", accounts["aa"]}, {"pa", accounts["pa"]}, {"ag", rt::Value::list()}});
  if (id.empty()) return answer;
  answer.set("id", id);
  answer.set("eid", call.body["e"]);
  return answer;
}

void requireProved(Call& call, const std::string& id) {
  if (!accountsOf(call)["aa"].has(id)) throw Refusal(NOT_AUTHORIZED, "That address isn't proved");
}

void requireActive(Call& call) {
  if (accountsOf(call)["a"].isNone()) throw Refusal(NO_ACTIVE, "Nobody is logged in");
}

}  // namespace

rt::Value syncAccounts(Call& call) {
  return told(call);
}

rt::Value describeAccount(Call& call) {
  return rt::Value::object({{"proved", accountsOf(call)["aa"].has(idOf(call))}});
}

rt::Value sendAuthCode(Call& call) {
  const std::string id = idOf(call);
  rt::Value accounts = accountsOf(call), pending = accounts["pa"], codes = accounts["codes"];
  if (accounts["aa"].has(id)) throw Refusal(AUTHORIZED, "That address is proved already");
  const std::string code = std::to_string(100000 + call.server.random().below(900000));
  codes.set(id, rt::Value::object({{"code", code}, {"tries", 0}}));
  pending.set(id, rt::Value::object());
  call.server.write(rt::join("letters/", id, ".txt"),
                    rt::join("To: ", call.body["e"], "\n\nYour code is ", code, ".\n"));
  return told(call, id);
}

rt::Value authorize(Call& call) {
  const std::string id = idOf(call);
  rt::Value accounts = accountsOf(call), pending = accounts["pa"], proved = accounts["aa"],
            codes = accounts["codes"], code = codes[id];
  if (!pending.has(id)) throw Refusal(NOT_PENDING, "Nobody has asked for a code for that address");
  if (code["tries"].integer() >= MOST_TRIES) throw Refusal(TOO_MANY, "Too many wrong codes");
  if (code["code"] != call.body["c"]) {
    code.set("tries", code["tries"].integer() + 1);
    call.server.keep(call.player);
    throw Refusal(WRONG_CODE, "That isn't the code");
  }
  pending.remove(id);
  codes.remove(id);
  if (call.body["a"] || call.body["l"]) proved.set(id, rt::Value::object({{"forget", call.body["f"]}}));
  if (call.body["l"]) accounts.set("a", id);
  return told(call, id);
}

rt::Value loginAccount(Call& call) {
  const std::string id = idOf(call);
  requireProved(call, id);
  accountsOf(call).set("a", id);
  return told(call, id);
}

rt::Value updateLogout(Call& call) {
  requireActive(call);
  const rt::Value accounts = accountsOf(call);
  rt::Value active = accounts["aa"][accounts["a"].text()];
  active.set("forget", call.body["f"]);
  return told(call);
}

rt::Value logoutAccount(Call& call) {
  requireActive(call);
  rt::Value accounts = accountsOf(call), proved = accounts["aa"];
  const std::string id = accounts["a"].text();
  if (call.body["f"] || proved[id]["forget"]) proved.remove(id);
  accounts.set("a", nullptr);
  return told(call);
}

rt::Value forgetAccount(Call& call) {
  const std::string id = idOf(call);
  requireProved(call, id);
  rt::Value accounts = accountsOf(call), proved = accounts["aa"];
  if (accounts["a"] == id) throw Refusal(IS_ACTIVE, "That account is logged in");
  proved.remove(id);
  return told(call);
}

}  // namespace gs::server
