#include "features/level/panel/OrderWords.h"

#include <algorithm>

#include "app/StringUtil.h"
#include "config/TextManager.h"

namespace match {
namespace {

using Kind = GameObjectType;
using GoalType = LevelRequirementDef::Type;

constexpr double NEARLY = 0.7;
// Pieces that the player has to make first.
constexpr Kind MADE[] = {Kind::LINE_BREAKER, Kind::CANDY_BUTTERFLY, Kind::BOMB_BREAKER, Kind::X_BREAKER};

}  // namespace

std::string OrderWords::of(const std::vector<rt::Ref<LevelRequirementDef>>& goals) {
  if (goals.size() != 1) return "";
  const LevelRequirementDef& goal = *goals[0];
  const bool isScore = goal.type == GoalType::SCORE;
  const bool isMade = goal.type == GoalType::BREAK &&
                      std::find(std::begin(MADE), std::end(MADE), goal.object_type) != std::end(MADE);
  if (!isScore && !isMade) return "";
  const std::string key = isScore ? "score" : std::string(toText(goal.object_type));
  return StringUtil::replace(TextManager().getText("playlevel_body_" + key), {goal.value});
}

std::string OrderWords::commonKey(const LevelDef* level) {
  const bool isOrder = level && level->goals.size() > 1;
  return "playlevel_body_" + (isOrder ? "decorating" : Board::getRealGameType(level));
}

bool OrderWords::isNearlyDone(const Board& board) {
  double done = 0;
  for (const rt::Ref<LevelRequirementDef>& goal : board.goals)
    done += std::min(1.0, static_cast<double>(goal->current) / std::max(goal->value, 1));
  return done >= NEARLY * static_cast<double>(board.goals.size());
}

}  // namespace match
