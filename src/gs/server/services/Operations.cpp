#include "gs/server/Services.h"
#include "runtime/core/Log.h"

namespace gs::server {
namespace {

constexpr Row OPERATIONS[] = {
#define OPERATION(name, function) {name, &function},
#include "gs/server/Services.def"
};

}  // namespace

// What it brings lies in the answer's "r", and so does the reason for which it was refused. Some of the
// library's services look for the reason beside it, or for "status".
rt::Value runOperation(Call& call) {
  const std::string name = call.body["n"].text();
  const Row* row = find(OPERATIONS, name);
  if (!row) return rt::Value::object({{"s", false}, {"m", "There is no operation " + name}});
  rt::Value answer;
  try {
    Call operation{call.server, call.player, call.body["p"]};
    answer = rt::Value::object({{"r", row->answer(operation)}, {"status", true}});
  } catch (const Refusal& refusal) {
    answer = rt::Value::object({{"error", refusal.code}, {"cls", "Refusal"}, {"message", refusal.what()}});
    answer.set("r", answer.clone());
  }
  return rt::Value::object({{"s", true}, {"r", answer}});
}

// The player's state tells of it too; this is for those who count.
rt::Value countConsumable(Call& call) {
  rt::Value counts = call.player["consumables"].isObject() ? call.player["consumables"] : rt::Value::object();
  const std::string& type = call.body["consumableType"].text();
  counts.set(type, counts[type].integer() + call.body["amount"].integer());
  call.player.set("consumables", counts);
  if (!call.server.isForOnePlayer()) call.server.keep(call.player);
  return rt::Value::object();
}

}  // namespace gs::server
