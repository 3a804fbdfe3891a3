/*
 * Puts a bubble on the piece that shares a cell with the maker once a valid move is complete. The
 * maker subscribes to the lower priority event when it is made and looks its cell up afresh each
 * time, so it keeps no state about the piece.
 */
#include <algorithm>

#include "model/GameObjectFactory.h"

namespace match {
namespace {

using Type = GameObjectType;

bool canBeWrapped(Type type) {
  constexpr Type OTHERS[] = {Type::MARSHMALLOW,    Type::CHOCOLATE_CARAMEL,
                             Type::CHOCOLATE_CHIP, Type::STONE,
                             Type::SUGAR_COOKIE,   Type::TAFFY,
                             Type::CATERPILLAR,    Type::KEY};
  if (isAmong(type, FAMILY)) return type != Type::RAINBOW;
  return std::find(std::begin(OTHERS), std::end(OTHERS), type) != std::end(OTHERS);
}

}  // namespace

// After each move it wraps what stands on it in a bubble.
class BubbleMakerObject : public GameObject {
 public:
  using GameObject::GameObject;

  void onMade(const ObjectRecord&) override {
    board().events.on<&BubbleMakerObject::onMoveDone>(BoardEventType::VALID_MOVE_COMPLETE_LOWER_PRIORITY,
                                                      *this);
  }

 private:
  void onMoveDone() {
    GameObject* piece = board().getObject(xGrid(), yGrid());
    // A piece that already has a modifier, such as a cage or an earlier bubble, keeps it. An empty
    // cell ends the call here too, before any sound.
    if (!piece || piece->modifier() || !canBeWrapped(piece->type())) return;
    piece->setModifier(GameObjectFactory::createModifier(Type::BUBBLE, *piece));
    board().presenter().playSound("sound_bubblemaker_wrap");
    board().presenter().playEffect(*this, "wrap");
  }
};

BOARD_PIECE(BubbleMakerObject)

}  // namespace match
