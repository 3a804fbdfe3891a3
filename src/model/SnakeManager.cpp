/*
 * Gives a picked piece a snake egg in two steps: marks and an animated copy first, the real
 * modifier when the animation ends.
 */
#include "model/SnakeManager.h"

#include "model/GameObjectFactory.h"
#include "model/MatchManager.h"

namespace match {

void SnakeManager::spawn() {
  const rt::Ref<GameObject> piece = pickPiece("no_snake_egg");
  if (!piece) return;
  // Marked at once, so that milk, for one, won't swallow the piece during the animation.
  piece->mark(REPLACED);
  piece->mark(TAG_SNAKE_EGG);
  auto egg = [](GameObject& worn) {
    return GameObjectFactory::createModifier(GameObjectType::SNAKE_EGG, worn);
  };
  // It is a look-alike that is seen to get it, for the piece may still go.
  const rt::Ref<GameObject> seen = piece->clone();
  seen->setModifier(egg(*seen));
  _board.presenter().playSound("sound_explode_timer");
  _board.presenter().added(*seen);
  _board.presenter().play(*seen, AnimationType::SNAKE_EGG_SPAWN, nullptr, [this, seen, piece, egg] {
    seen->dispose();
    // Checked again, since the piece may have changed during the animation.
    if (!isWaiting(*piece) || piece->modifier()) return;
    piece->unmark(REPLACED);
    piece->unmark(TAG_SNAKE_EGG);
    // Counted only when the egg is really placed; it goes to the snakes' count.
    _board.rules().maxSpawnManager().addMaxSpawnNumber(GameObjectType::SNAKE_EGG);
    piece->setModifier(egg(*piece));
  });
}

}  // namespace match
