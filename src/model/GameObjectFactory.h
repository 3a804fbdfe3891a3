#pragma once

#include "model/GameObject.h"
#include "model/ObjectRecord.h"

namespace match {

class AbstractBoard;

// Makes every board object there is, and gives the coloured ones their first colour. The object isn't on the
// board yet.
class GameObjectFactory {
 public:
  // None for a record without a type.
  static rt::Ref<GameObject> createModel(const ObjectRecord& record, AbstractBoard& board);
  static rt::Ref<GameObject> createModel(GameObjectType type, int x, int y, AbstractBoard& board);
  // An object of that kind and nothing more: no cell, no colour, no say for the kind.
  static rt::Ref<GameObject> createBare(GameObjectType type, AbstractBoard& board);
  // The same object on another board, in the same cell and with all that has happened to it. It hears no
  // events there.
  static rt::Ref<GameObject> createCopy(const GameObject& object, AbstractBoard& board);
  // None for what isn't a modifier.
  static rt::Ref<GameObjectModifier> createModifier(GameObjectType type, GameObject& object,
                                                    const rt::Value& data = {});
};

}  // namespace match
