#include <algorithm>

#include "gs/core/DataUtils.h"
#include "gs/server/Services.h"
#include "runtime/core/Failure.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"

namespace gs::server {
namespace {

constexpr Row OPERATIONS[] = {
#define OPERATION(name, function) {name, &function},
#include "gs/server/Services.def"
};

// Others see much of it, and it's kept. Only lists are about many things.
constexpr size_t LONGEST = 4000;

bool isTooLong(const rt::Value& said) {
  return std::ranges::any_of(said.members(), [](const auto& each) {
    return !each.second.isList() && rt::writeJson(each.second).size() > LONGEST;
  });
}

rt::Value refuse(const std::string& reason) {
  return rt::Value::object({{"s", false}, {"m", reason}});
}

}  // namespace

// What it brings lies in the answer's "r", and so does the reason for which it was refused. Some of the
// library's services look for the reason beside it, or for "status".
rt::Value runOperation(Call& call) {
  const std::string name = call.body["n"].text();
  const Row* row = find(OPERATIONS, name);
  if (!row) return refuse("There is no operation " + name);
  if (isTooLong(call.body["p"])) return refuse("That is too long");
  rt::Value answer;
  try {
    Call operation{call.server, call.player, call.body["p"]};
    answer = rt::Value::object({{"r", row->answer(operation)}, {"status", true}});
  } catch (const Refusal& refusal) {
    answer = rt::Value::object({{"error", refusal.code}, {"cls", "Refusal"}, {"message", refusal.what()}});
    answer.set("r", answer.clone());
  } catch (const std::exception& error) {
    // Changes that don't fit, for one: the same question again would end in the same way.
    rt::Failure::report("an operation");
    return refuse(error.what());
  }
  return rt::Value::object({{"s", true}, {"r", answer}});
}

// The player's state tells of it too; this is for those who count.
rt::Value countConsumable(Call& call) {
  rt::Value counts = DataUtils::objectOr(call.player["consumables"]);
  const std::string& type = call.body["consumableType"].text();
  counts.set(type, counts[type].integer() + call.body["amount"].integer());
  call.player.set("consumables", counts);
  if (!call.server.isForOnePlayer()) call.server.keep(call.player);
  return rt::Value::object();
}

}  // namespace gs::server
