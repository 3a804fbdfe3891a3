/*
 * Counts completed moves and, once the level's interval has passed and the cap leaves room, has
 * the derived class spawn its creature.
 */
#include "model/CreatureManager.h"

#include "logic/ObjectBreakerUtil.h"
#include "model/GameObjectUtil.h"
#include "model/MatchManager.h"

namespace match {

void CreatureManager::init() {
  reset();
  if (!_board.level()) return;
  for (const rt::Value& entry : _board.level()->data.items()) {
    if (entry["type"].text() != toText(_entry)) continue;
    // reset() has just taken the listener off, so a second init() doesn't stack another; a level
    // without a matching entry never listens and so never spawns.
    _board.events.on<&CreatureManager::onMoveDone>(BoardEventType::VALID_MOVE_COMPLETE, *this);
    _spawnTurn = entry["spawn_turn"].integer();
    readEntry(entry);
  }
}

void CreatureManager::reset() {
  _board.events.off<&CreatureManager::onMoveDone>(BoardEventType::VALID_MOVE_COMPLETE, *this);
  _spawnTurn = _turns = 0;
}

// It comes as soon as there is room for it, and then the count begins again.
void CreatureManager::onMoveDone() {
  // With a spawn turn of 3, moves 1 and 2 end here; if move 3 finds no room, the count goes on to
  // 4 and that move asks again.
  if (++_turns < _spawnTurn || !_board.rules().maxSpawnManager().canSpawn(_counted)) return;
  _turns = 0;
  spawn();
}

rt::Ref<GameObject> CreatureManager::pickPiece(std::string_view forbidden) const {
  ObjectBreakerUtil::Pick pick;
  pick.filter = [forbidden](const GameObject& piece) {
    return !GameObjectUtil::hasObjectAt(GameObjectType::DISPLAY_CASE, piece.board(), piece.xGrid(),
                                        piece.yGrid()) &&
           !GameObjectUtil::hasTileSpecifier(piece, forbidden);
  };
  const auto found = ObjectBreakerUtil::customGetRandomOnNextReduce(_board, nullptr, 1, pick);
  return found.empty() ? nullptr : found.front();
}

}  // namespace match
