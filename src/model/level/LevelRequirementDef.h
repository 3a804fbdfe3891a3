#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "config/MatchColors.h"
#include "model/types/GameObjectType.h"
#include "runtime/core/Object.h"
#include "runtime/core/Value.h"

namespace match {

// One goal of a level in play, or its move limit: what is counted, how much is needed and how much is
// reached.
class LevelRequirementDef : public rt::Object {
 public:
  enum class Type : uint8_t {
    NONE,
    MOVE,
    TIME,
    EXPLODE,
    SCORE,
    COLLECT,
    BREAK,
    BREAK_ALL,
    POPSICLE,
    BREAK_MODIFIER
  };

  Type type = Type::NONE;
  // A piece, a modifier for BREAK_MODIFIER, or LINE_BREAKER for either line breaker.
  GameObjectType object_type = GameObjectType::NONE;
  int current = 0;
  int value = 0;
  // The collectible's id for COLLECT, the piece's type for EXPLODE.
  std::string id;
  // NONE and ANY accept every colour.
  MatchColor color = MatchColor::NONE;
  // "all": an object with several hits counts only once it is fully broken.
  bool wholeObjects = false;
  // Of pesos: 0 positive, 1 negative, 2 either.
  int statusData = 0;
  // Share of the level's completion, in percent; none when not above 0.
  int objective_percentage = 0;
  // Target pieces on the board at the start and now, for tracking; -1 while not counted.
  int start_value = -1;
  int current_value = -1;

  void setLimit(int moves);
  void fromJSONObject(const rt::Value& goal);
  // A level's goals.
  static std::vector<rt::Ref<LevelRequirementDef>> readAll(const rt::Value& goals);
  rt::Value toJSONObject() const;

  bool isComplete() const { return current >= value; }
  bool nearComplete() const { return current + 1 >= value; }
  void reset() { current = 0; }
  bool isItemizedGoal() const {
    return type == Type::BREAK || type == Type::BREAK_ALL || type == Type::COLLECT ||
           type == Type::BREAK_MODIFIER;
  }
  bool isCraftingGoal() const { return type == Type::BREAK; }

  // Of the goal's picture, by which pieces on their way to it find it as well.
  std::string getTargetTextureName() const;
};

}  // namespace match
