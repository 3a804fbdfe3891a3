/*
 * Lets an egg either break with a hit or hatch at the end of a move. Breaking lowers the spawn
 * count for eggs; hatching plays an animation and then turns the carrying piece into a snake,
 * leaving the count alone.
 */
#include "model/pieces/SnakeEggModifier.h"

#include "model/GameObjectFactory.h"
#include "model/MatchManager.h"

namespace match {

SnakeEggModifier::SnakeEggModifier(GameObject& object, const rt::Value&)
    : GameObjectModifier(object, GameObjectType::SNAKE_EGG) {
  object.board().events.on<&SnakeEggModifier::onMoveDone>(BoardEventType::VALID_MOVE_COMPLETE_SNAKE, *this);
}

void SnakeEggModifier::explode() {
  // Without a piece, or on a board without a match manager, there is no count to lower.
  if (MatchManager* rules = object() ? object()->board().matchManager() : nullptr)
    rules->maxSpawnManager().minusMaxSpawnNumber(type());
  GameObjectModifier::explode();
}

void SnakeEggModifier::onMoveDone() {
  const rt::Ref<GameObject> piece = object();
  // A look-alike lies on no board.
  if (!piece || piece->board().getObject(piece->xGrid(), piece->yGrid()) != piece.get()) return;
  // Marked at once, since the piece stays on the board until the animation ends.
  piece->mark(REPLACED);
  BoardPresenter& presenter = piece->board().presenter();
  for (const char* sound : {"sound_explode_cage", "sound_discover_popsicle"}) presenter.playSound(sound);
  // Eggs and snakes have one count, so that nothing changes for it.
  presenter.play(*piece, AnimationType::SPAWN, nullptr, [piece] {
    // The piece may have been disposed of during the animation, and then no snake comes.
    if (piece->isDisposed()) return;
    piece->becomeObject(GameObjectFactory::createModel(GameObjectType::SNAKE, piece->xGrid(), piece->yGrid(),
                                                       piece->board()));
  });
}

BOARD_MODIFIER(SnakeEggModifier)

}  // namespace match
