/*
 * Builds texture names from the type, colour and id of a piece or a level goal. Pieces and
 * coloured goals go through the same private function, so a goal shows the same picture as the
 * piece it asks for; goals without a match colour get names of their own.
 */
#include "view/Pictures.h"

namespace match {
namespace {

std::string pictureOf(GameObjectType type, const std::string& color, const std::string& id) {
  const std::string name(toText(type));
  switch (type) {
    case GameObjectType::MATCH_OBJECT: return color;
    case GameObjectType::RAINBOW:
    case GameObjectType::GENERIC_BOMB_BREAKER:
    case GameObjectType::GENERIC_X_BREAKER: return name;
    // The type comes first here, while in the default case the colour does.
    case GameObjectType::CANDY_BUTTERFLY: return name + '_' + color;
    case GameObjectType::DROP_DOWN_COLLECTIBLE: return name + '_' + id;
    // ViewServices::texture() gives no warning for an empty name, so unseen pieces stay out of the
    // log.
    case GameObjectType::EMPTY:
    case GameObjectType::INVISIBLE_BRICK: return "";
    default: return color + '_' + name;
  }
}

}  // namespace

std::string pictureOf(const GameObject& piece) {
  return pictureOf(piece.type(), std::string(toText(piece.color())), std::string(piece.id()));
}

std::string pictureOf(const LevelRequirementDef& goal) {
  using Goal = LevelRequirementDef::Type;
  // Collectibles are told apart by id and not by colour, so this is decided before the colour is
  // looked at.
  if (goal.type == Goal::COLLECT) return pictureOf(GameObjectType::DROP_DOWN_COLLECTIBLE, "", goal.id);
  // Goals that get past this line have no match colour to put into a name.
  if (isMatchColor(goal.color)) return pictureOf(goal.object_type, std::string(toText(goal.color)), "");
  switch (goal.object_type) {
    case GameObjectType::LINE_BREAKER: return "generic_linebreaker";
    case GameObjectType::BOMB_BREAKER: return "generic_bomb_breaker_goal";
    case GameObjectType::X_BREAKER: return "generic_x_breaker_goal";
    case GameObjectType::CANDY_BUTTERFLY: return "candy_butterfly_generic";
    default: return std::string(toText(goal.object_type));
  }
}

}  // namespace match
