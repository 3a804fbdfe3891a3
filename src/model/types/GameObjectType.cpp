/*
 * Builds the table of traits from the kind definitions, and finds a type by its text through a map
 * over that table.
 */
#include "model/types/GameObjectType.h"

#include <string>
#include <unordered_map>

namespace match {

const GameObjectTraits GAME_OBJECT_TRAITS[] = {
    {"", Layer::PIECES, 0, 0},
#define KIND(constant, text, layer, type, can, groups, ...) {text, Layer::layer, can, groups},
#include "model/types/GameObjectTypes.def"
};

GameObjectType gameObjectType(std::string_view text) {
  // Made on the first call and never freed, so it outlasts static destruction. Its keys are views
  // of the table's texts.
  static const auto* const types = [] {
    auto* map = new std::unordered_map<std::string_view, GameObjectType>;
    for (int i = 1; i < static_cast<int>(GameObjectType::COUNT); ++i) {
      map->emplace(GAME_OBJECT_TRAITS[i].text, static_cast<GameObjectType>(i));
    }
    return map;
  }();
  if (text.empty()) return GameObjectType::NONE;
  auto found = types->find(text);
  return found == types->end() ? GameObjectType::UNKNOWN : found->second;
}

}  // namespace match
