/*
 * Moves a caterpillar one cell after a valid move, and turns it into a butterfly when it explodes.
 * The change takes two steps: doExplode makes and shows the butterfly while the caterpillar still
 * holds its cell, and takeWing swaps them on the board when the animation calls back. The
 * direction of the last step steers the next one and picks the id of the look.
 */
#include "model/pieces/CaterpillarObject.h"

#include "logic/BoardSwapper.h"
#include "logic/ObjectBreakerUtil.h"
#include "model/GameObjectFactory.h"
#include "model/GameObjectUtil.h"
#include "model/MatchManager.h"

namespace match {

void CaterpillarObject::onMade(const ObjectRecord&) {
  board().events.on<&CaterpillarObject::onMoveDone>(BoardEventType::VALID_MOVE_COMPLETE_SNAKE, *this);
}

std::string_view CaterpillarObject::id() const {
  switch (lastDirection) {
    case Direction::N:
      return "top";
    case Direction::E:
      return "right";
    case Direction::W:
      return "left";
    default:
      return "bottom";
  }
}

void CaterpillarObject::onMoveDone() {
  // The exchange stands first so that the flag is used up by this move, even when a modifier would
  // hold the caterpillar anyway.
  if (std::exchange(passThisMoveComplete, false) || modifier() || has(EXPLODED)) return;
  const GameObjectUtil::MoveRules rules = {.avoidedTag = TAG_CATERPILLAR};
  // After a step N this search leaves out S.
  auto place = GameObjectUtil::findAdjacentMovePlace(*this, rules, getOpposite(lastDirection));
  // Back only when there is no other way.
  if (!place) place = GameObjectUtil::findAdjacentMovePlace(*this, rules);
  if (!place) return;
  lastDirection = place->direction;
  // The look depends on lastDirection, so the presenter hears of the turn before the step itself.
  board().presenter().changed(*this);
  if (GameObject* piece = board().getObject(place->x, place->y)) {
    BoardSwapper(board()).swap(*this, *piece, true, false);
  } else {
    ObjectBreakerUtil::moveObjectTo(*this, place->x, place->y);
  }
}

// The butterfly spreads its wings while the caterpillar is still seen to go.
void CaterpillarObject::doExplode() {
  ObjectRecord record;
  record.type = GameObjectType::CANDY_BUTTERFLY;
  record.xGrid = xGrid();
  record.yGrid = yGrid();
  record.color = color();
  const rt::Ref<GameObject> butterfly = GameObjectFactory::createModel(record, board());
  board().presenter().playEffect(*this, "transform");
  board().presenter().added(*butterfly);
  board().presenter().play(
      *butterfly, AnimationType::FADE_IN_SPAWN, this,
      [caterpillar = rt::Ref<CaterpillarObject>(this), butterfly] { caterpillar->takeWing(butterfly); },
      TO_TAKE_WING);
}

void CaterpillarObject::takeWing(const rt::Ref<GameObject>& butterfly) {
  // The butterfly has not been added to the board yet, so it has to be disposed of here if the
  // caterpillar went in the meantime.
  if (isDisposed()) return butterfly->dispose();
  const rt::Ref<GameObject> keep(this);
  AbstractBoard& whole = board();
  // Set again because the caterpillar may have changed its cell since the record was filled in.
  butterfly->setCell(xGrid(), yGrid());
  // The caterpillar goes before the butterfly is added, as both use the same cell. The board is
  // fetched beforehand, so nothing is asked of the caterpillar afterwards.
  doBaseExplode();
  whole.addObjects({butterfly});
  if (MatchManager* rules = whole.matchManager())
    rules->maxSpawnManager().addMaxSpawnNumber(GameObjectType::CANDY_BUTTERFLY);
}

BOARD_PIECE(CaterpillarObject)

}  // namespace match
