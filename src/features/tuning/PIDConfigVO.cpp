#include "features/tuning/PIDConfigVO.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "config/ModelManager.h"

namespace match {
namespace {

constexpr double NOT_TOLD = std::numeric_limits<double>::quiet_NaN();

}  // namespace

std::span<const Field<PIDObjectiveDef>> PIDObjectiveDef::fields() {
  static const Field<PIDObjectiveDef> all[] = {
      field<&PIDObjectiveDef::dt>("dt"),   field<&PIDObjectiveDef::kp>("kp"),
      field<&PIDObjectiveDef::ki>("ki"),   field<&PIDObjectiveDef::kd>("kd"),
      field<&PIDObjectiveDef::max>("max"), field<&PIDObjectiveDef::min>("min"),
  };
  return all;
}

bool PIDObjectiveDef::isComplete() const {
  return std::isfinite(kp + ki + kd + min) && dt > 0 && max > 0;
}

std::span<const Field<PIDLevelDef>> PIDLevelDef::fields() {
  static const Field<PIDLevelDef> all[] = {
      field<&PIDLevelDef::dt>("dt"),
      field<&PIDLevelDef::kp>("kp"),
      field<&PIDLevelDef::movesForCalculation>("movesForCalculation"),
      field<&PIDLevelDef::targetCompletionFraction>("targetCompletionFraction"),
      field<&PIDLevelDef::alpha>("alpha"),
      field<&PIDLevelDef::beta>("beta"),
      field<&PIDLevelDef::roundCount>("roundCount"),
  };
  return all;
}

// What a colour doesn't say, the level says for all.
PIDLevelDef PIDLevelDef::from(const rt::Value& record) {
  PIDLevelDef level;
  fillRecord(level, record);
  for (const auto& [color, own] : record["objectives"].members()) {
    PIDObjectiveDef objective{matchColor(color), NOT_TOLD, NOT_TOLD, NOT_TOLD, NOT_TOLD, NOT_TOLD, NOT_TOLD};
    fillRecord(objective, record);
    fillRecord(objective, own);
    level.objectives.push_back(objective);
  }
  return level;
}

const PIDObjectiveDef* PIDLevelDef::getObjective(MatchColor color) const {
  const auto found = std::find_if(objectives.begin(), objectives.end(),
                                  [&](const PIDObjectiveDef& each) { return each.color == color; });
  return found == objectives.end() ? nullptr : &*found;
}

std::span<const Field<PIDConfigVO>> PIDConfigVO::fields() {
  static const Field<PIDConfigVO> all[] = {
      field<&PIDConfigVO::enabled>("enabled"),
      field<&PIDConfigVO::helpOnly>("helpOnly"),
      field<&PIDConfigVO::extraMoves>("extraMoves"),
      field<&PIDConfigVO::maxWeightPercentage>("maxWeightPercentage"),
      field<&PIDConfigVO::levelRanges>("levelRanges"),
      field<&PIDConfigVO::baseLevel>("baseLevel"),
      field<&PIDConfigVO::levels>("levels"),
  };
  return all;
}

PIDConfigVO PIDConfigVO::current() {
  PIDConfigVO config;
  fillRecord(config, ModelManager::instance().data(ModelManager::PID_CONTROLLER_CONFIG));
  return config;
}

std::optional<PIDLevelDef> PIDConfigVO::getLevel(int level) const {
  if (const rt::Value& own = levels[std::to_string(level)]; own.isObject()) return PIDLevelDef::from(own);
  const bool isInRange =
      std::any_of(levelRanges.items().begin(), levelRanges.items().end(), [&](const rt::Value& range) {
        return range["minLevel"].number() <= level && level <= range["maxLevel"].number();
      });
  if (!isInRange || !baseLevel.isObject()) return std::nullopt;
  return PIDLevelDef::from(baseLevel);
}

}  // namespace match
