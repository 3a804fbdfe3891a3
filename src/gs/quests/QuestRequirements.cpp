/*
 * Turns a requirement and the player's state into a yes or no, or into a percentage. An expression
 * is parsed first and then run in an engine made for that one run; a requirement without one is
 * judged by looking for members in the state. Parsing stays outside the try, so its errors reach
 * the caller, while errors during evaluation are logged and become null, which then counts as 0.
 */
#include "gs/quests/QuestRequirements.h"

#include <algorithm>

#include "gs/expr/Engine.h"
#include "gs/expr/EngineParser.h"
#include "runtime/core/Numbers.h"

namespace gs {
namespace {

double numberOf(const rt::Value& value) {
  return value.isNone() ? 0 : rt::toNumber(value);
}

}  // namespace

rt::Value QuestRequirements::evaluate(const std::string& expression, const rt::Value& globals,
                                      const rt::Value& locals) const {
  return run(expr::EngineParser::parse(expression), globals, locals);
}

rt::Value QuestRequirements::run(std::string program, const rt::Value& globals,
                                 const rt::Value& locals) const {
  expr::Engine engine(_system);
  engine.load(std::move(program));
  try {
    return engine.evaluate(globals, locals);
  } catch (const std::exception& error) {
    _logger.warn("Error during eval", error);
    return nullptr;
  }
}

bool QuestRequirements::ParseAndEvalReq(const rt::Value& requirement, const rt::Value& globals,
                                        rt::Value locals, const rt::Value& session) const {
  const rt::Value& expression = requirement["eval"];
  if (expression == INSTALLED) return !globals.isNone();
  // Before the session is lent, which nobody may keep.
  std::string program = expression ? expr::EngineParser::parse(rt::toText(expression)) : "";
  locals.set("ts", _system->epochMilliseconds());
  if (!session.isNone()) locals.set("session", session);
  const rt::Value result =
      expression ? run(std::move(program), globals, locals) : contains(requirement["contains"], globals);
  // Reached after a failed evaluation too, since run turns that into null.
  locals.set("session", nullptr);
  if (result.isBoolean()) return result.boolean();
  // Without a target a number has to reach 1. With a target of 5, a result of 3 isn't enough.
  return numberOf(result) >= (requirement["target"] ? rt::toNumber(requirement["target"]) : 1);
}

bool QuestRequirements::contains(const rt::Value& wanted, const rt::Value& globals) {
  const auto& members = wanted.members();
  // An empty list would pass all_of, so it is refused first.
  return !members.empty() && std::ranges::all_of(members, [&](const auto& each) {
    return globals[each.first].has(rt::toText(each.second));
  });
}

double QuestRequirements::progressOf(const rt::Value& requirement, const std::string& expression,
                                     const rt::Value& globals, const rt::Value& locals) const {
  const int target = rt::toInt(numberOf(requirement["target"]));
  // 2 of 5 gives 40 and 7 of 5 stays at 100; a target of 0 divides by 1 instead.
  const double part = numberOf(evaluate(expression, globals, locals)) / (target == 0 ? 1 : target);
  return part > 0 ? std::min(part, 1.0) * 100 : 0;
}

}  // namespace gs
