#include "model/level/TextureName.h"

#include <algorithm>

namespace match {
namespace {

struct Patterns {
  std::string_view piece = "{kind}";
  std::string_view goal = piece;
};

constexpr Patterns PATTERNS[] = {
    {""},
#define KIND(constant, text, layer, type, can, groups, ...) {__VA_ARGS__},
#include "model/types/GameObjectTypes.def"
};

}  // namespace

std::string TextureName::get() const {
  const Patterns& patterns = PATTERNS[static_cast<size_t>(kind)];
  std::string_view pattern = goal.empty() ? patterns.piece : patterns.goal;
  if (pattern.empty() && !goal.empty()) pattern = "{color}";
  const bool isColored = isExistCertainColor(color);
  if (const size_t bar = pattern.find('|'); bar != std::string_view::npos)
    pattern = isColored ? pattern.substr(0, bar) : pattern.substr(bar + 1);

  const std::pair<std::string_view, std::string> words[] = {
      {"{kind}", std::string(toText(kind))},
      {"{color}", std::string(toText(isColored ? color : MatchColor::YELLOW))},
      {"{hits}", std::to_string(hits)},
      {"{turn}", std::to_string(turn)},
      {"{id}", id.empty() ? "0" : id},
      {"{goal}", std::string(goal)},
  };
  std::string name;
  while (!pattern.empty()) {
    const auto word = std::find_if(std::begin(words), std::end(words),
                                   [&](const auto& each) { return pattern.starts_with(each.first); });
    const bool isWord = word != std::end(words);
    name += isWord ? std::string_view(word->second) : pattern.substr(0, 1);
    pattern.remove_prefix(isWord ? word->first.size() : 1);
  }
  return name;
}

}  // namespace match
