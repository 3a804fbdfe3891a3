/*
 * Maps the control id of each master button to the tiles that carry it, reading the buttons first
 * and the tiles second, so init needs a board already filled.
 */
#include "model/ButtonManager.h"

#include "model/Board.h"
#include "runtime/core/Numbers.h"

namespace match {

void ButtonManager::init() {
  reset();
  for (const rt::Ref<GameObject>& object : _board.layer(getLayerIdFromType(GameObjectType::BUTTON))) {
    if (!object || object->type() != GameObjectType::BUTTON) continue;
    // Makes the entry as well, so a button without tiles yields an empty list, not null.
    if (object->data()["master"]) _tiles[rt::toText(object->data()["data"])].clear();
  }
  for (const rt::Ref<GameObject>& object : _board.layer(getLayerIdFromType(GameObjectType::BUTTON_TILE))) {
    if (!object || object->type() != GameObjectType::BUTTON_TILE) continue;
    auto tiles = _tiles.find(rt::toText(object->data()));
    if (tiles != _tiles.end()) tiles->second.push_back(object);
  }
}

const std::vector<rt::Ref<GameObject>>* ButtonManager::getButtonTiles(const rt::Value& controlId) const {
  auto tiles = _tiles.find(rt::toText(controlId));
  return tiles == _tiles.end() ? nullptr : &tiles->second;
}

}  // namespace match
