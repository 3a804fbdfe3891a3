/*
 * Writes a value as JSON by recursion, with the members of each object sorted by key. Lists keep
 * their order, and scalars go through the JSON writer of the runtime.
 */
#include "ui/builder/StableJSONEncoder.h"

#include <algorithm>

#include "runtime/core/Json.h"

namespace match {
namespace {

void write(std::string& text, const rt::Value& value, int space, int depth) {
  const auto breakLine = [&](int level) {
    // With 2 spaces, level 3 begins with 6 blanks.
    if (space > 0) text += '\n' + std::string(static_cast<size_t>(level * space), ' ');
  };
  if (!value.isList() && !value.isObject()) {
    const std::string scalar = rt::writeJson(value);
    // A scalar without any JSON text becomes null, so that no comma or key stands without a value.
    text += scalar.empty() ? "null" : scalar;
    return;
  }
  std::vector<const rt::Value::Member*> members;
  for (const rt::Value::Member& member : value.members()) {
    // Only members are left out; items of lists stay, so those behind them keep their index.
    if (!member.second.isFunction() && !member.second.isAbsent()) members.push_back(&member);
  }
  std::sort(members.begin(), members.end(), [](const auto* a, const auto* b) { return a->first < b->first; });
  const size_t count = value.isList() ? value.size() : members.size();
  text += value.isList() ? '[' : '{';
  for (size_t i = 0; i < count; ++i) {
    if (i > 0) text += ',';
    breakLine(depth + 1);
    if (value.isObject()) text += rt::writeJson(members[i]->first) + ':';
    write(text, value.isList() ? value[i] : members[i]->second, space, depth + 1);
  }
  // Empty lists and objects stay closed up as [] and {}.
  if (count > 0) breakLine(depth);
  text += value.isList() ? ']' : '}';
}

}  // namespace

std::string StableJSONEncoder::stringify(const rt::Value& value, int space) {
  std::string text;
  write(text, value, space, 0);
  return text;
}

}  // namespace match
