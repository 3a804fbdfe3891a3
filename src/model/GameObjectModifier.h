#pragma once

#include <string>

#include "model/types/GameObjectType.h"
#include "runtime/core/Object.h"
#include "runtime/core/Value.h"

namespace match {

class GameObject;

// What a modifier says to a question about the piece under it: yes, no, or that the piece shall answer
// itself.
enum class ModifierReturnValue : int8_t { NA = -1, NO = 0, YES = 1 };

// A second thing that sits on a piece until it is broken, and changes what the piece can: a cage, a bubble, a
// snake's egg. It is asked first and takes the hits.
class GameObjectModifier : public rt::Object {
 public:
  GameObjectModifier(GameObject& object, GameObjectType type, const rt::Value& data = {})
      : _data(data), _object(&object), _type(type) {}

  GameObjectType type() const { return _type; }
  GameObject* object() const { return _object; }
  const rt::Value& data() const { return _data; }

  virtual ModifierReturnValue answer(Can) const { return ModifierReturnValue::NA; }
  virtual bool shrinks() const { return false; }
  virtual bool explodable() const { return false; }
  // One hit. The last one takes it off.
  virtual void explode();
  // Of its picture, after the hits that it has taken.
  std::string textureName() const;

  int explodeCount = 0;
  int explodeNum = 1;

 protected:
  // Takes itself off its piece.
  void onDispose() override;

  rt::Value _data;

 private:
  GameObject* _object;
  GameObjectType _type;
};

// Makes a modifier of one class, which a file of its own under pieces/ defines with BOARD_MODIFIER. The
// factory has the list of them.
template <class Modifier>
rt::Ref<GameObjectModifier> makeModifier(GameObject& object, const rt::Value& data);

#define BOARD_MODIFIER(Modifier)                                                                   \
  template <>                                                                                      \
  rt::Ref<GameObjectModifier> makeModifier<Modifier>(GameObject & object, const rt::Value& data) { \
    return rt::make<Modifier>(object, data);                                                       \
  }

}  // namespace match
