#pragma once

#include "gs/core/Logger.h"
#include "gs/system/SystemServices.h"

namespace gs {

// Judges single requirements of quests: {"eval": an expression, "target": how much it has to come to}, or
// {"contains": {key: the member that must be there}}. An expression that can't be read raises an
// ExpressionError; what it can't reckon is null.
class QuestRequirements {
 public:
  // What is met by merely being there.
  static constexpr std::string_view INSTALLED = "installed";

  explicit QuestRequirements(rt::Ref<SystemServices> system) : _system(std::move(system)) {}

  rt::Value evaluate(const std::string& expression, const rt::Value& globals, const rt::Value& locals) const;
  // The locals get the time as "ts"; "session" is there for as long as it takes.
  bool ParseAndEvalReq(const rt::Value& requirement, const rt::Value& globals, rt::Value locals,
                       const rt::Value& session) const;
  // From 0 to 100.
  double progressOf(const rt::Value& requirement, const std::string& expression, const rt::Value& globals,
                    const rt::Value& locals) const;

 private:
  rt::Value run(std::string program, const rt::Value& globals, const rt::Value& locals) const;
  static bool contains(const rt::Value& wanted, const rt::Value& globals);

  rt::Ref<SystemServices> _system;
  Logger _logger{"com.orvo.gs.quests.DefaultQuestManager"};
};

}  // namespace gs
