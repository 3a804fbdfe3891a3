#include "model/pieces/ButtonTileObject.h"

namespace match {
namespace {

using Type = GameObjectType;

// These take a hit from below as one from a booster: it is worth a colour, or a pay-out.
bool takesAsBooster(Type type) {
  return type == Type::COLOR_PIE || type == Type::COLOR_PIE_5 || type == Type::CANDY_CORN ||
         type == Type::PESO;
}

}  // namespace

void ButtonTileObject::setOff(int order, bool isLast) {
  constexpr double STEP = 0.05;
  board().presenter().wait(STEP * order, *this,
                           [tile = rt::Ref<ButtonTileObject>(this), isLast] { tile->goOff(isLast); });
}

void ButtonTileObject::goOff(bool isLast) {
  if (isDisposed() || has(EXPLODED)) return;
  const rt::Ref<GameObject> keep(this);
  const rt::Ref<GameObject> piece = board().getObject(xGrid(), yGrid());
  if (piece && piece->type() != Type::DROP_DOWN_COLLECTIBLE) {
    if (takesAsBooster(piece->type())) piece->mark(FROM_BOOSTER);
    piece->explode();
  }
  board().presenter().playSound(isLast ? "obstacle_button_fizzle" : "obstacle_button_explosion");
  board().presenter().playEffect(*this, "burst");
  mark(EXPLODED);
  explodeCount = explodeNum;
  doBaseExplode();
}

BOARD_PIECE(ButtonTileObject)

}  // namespace match
