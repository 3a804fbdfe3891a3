/*
 * Compares a required value with an answer worked out at the moment of asking. answer() stores a
 * function under a type in one shared table; canStart finds it, calls it and applies the
 * condition. A type must therefore be registered before it is asked for.
 */
#include "app/SimpleRequirement.h"

#include <map>

#include "runtime/core/Numbers.h"

namespace match {
namespace {

std::map<std::string, RequirementChecker::Answer, std::less<>>& answers() {
  static std::map<std::string, RequirementChecker::Answer, std::less<>> table;
  return table;
}

}  // namespace

std::span<const Field<SimpleRequirement>> SimpleRequirement::fields() {
  // Static, because the returned span only points at the array.
  static constexpr Field<SimpleRequirement> all[] = {field<&SimpleRequirement::type>("type"),
                                                     field<&SimpleRequirement::condition>("condition"),
                                                     field<&SimpleRequirement::value>("value")};
  return all;
}

void RequirementChecker::answer(std::string_view type, Answer answer) {
  // A second answer for a type replaces the first.
  answers()[std::string(type)] = std::move(answer);
}

bool RequirementChecker::canStart(const SimpleRequirement& requirement) {
  const auto known = answers().find(requirement.type);
  if (known == answers().end()) return false;
  const std::string left = rt::toText(known->second());
  const std::string& condition = requirement.condition;
  // As texts "20" and "20.0" differ, though "ge" and "le" both hold for them.
  if (condition == "e") return left == requirement.value;
  if (condition == "ne") return left != requirement.value;
  // What is no number compares with nothing.
  const double player = rt::toNumber(left);
  const double wanted = rt::toNumber(requirement.value);
  if (condition == "l") return player < wanted;
  if (condition == "g") return player > wanted;
  if (condition == "ge") return player >= wanted;
  if (condition == "le") return player <= wanted;
  // An unknown condition is never met.
  return false;
}

}  // namespace match
