/*
 * Decides after a completed move whether milk takes over one more cell. The move event leads to a
 * check of the hit flag and the wait counter, then to a shuffled list of sources, each of which
 * tries its four neighbours in random order until one piece is replaced. The shuffles draw from
 * the board's own random generator, so adding or reordering one changes what later draws give.
 */
#include "model/MilkManager.h"

#include "model/GameObjectFactory.h"
#include "model/GameObjectUtil.h"
#include "model/MatchManager.h"
#include "model/pieces/MilkObject.h"

namespace match {

MilkManager::MilkManager(Board& board) : _board(board) {
  board.events.on<&MilkManager::onMoveDone>(BoardEventType::VALID_MOVE_COMPLETE_MILK, *this);
}

void MilkManager::reset() {
  broken = false;
  _movesWithoutMilk = 0;
}

void MilkManager::continueFrom(const IObjectiveManager& other) {
  // The cast is unchecked: the other manager must be a MilkManager too.
  const auto& there = static_cast<const MilkManager&>(other);
  broken = there.broken;
  _movesWithoutMilk = there._movesWithoutMilk;
}

void MilkManager::onMoveDone() {
  constexpr int MOVES_TO_NEW_MILK = 2;
  if (_board.rules().move() == 0 || _board.rules().gameState() == GameState::GAME_OVER) return;
  // Reads and clears the flag in one step, so a hit holds milk back for one move only. The wait
  // counter stays as it was.
  if (std::exchange(broken, false)) return;
  const bool hasMilk = GameObjectUtil::hasObject(GameObjectType::MILK, _board);
  // Without milk, the first unbroken move raises the counter to 1 and stops; the second makes it
  // 2, resets it and spreads from the generators. With milk on the board the counter isn't
  // touched.
  if (!hasMilk && ++_movesWithoutMilk < MOVES_TO_NEW_MILK) return;
  if (!hasMilk) _movesWithoutMilk = 0;
  spread(hasMilk);
}

void MilkManager::spread(bool hasMilk) {
  std::vector<GameObject*> sources = GameObjectUtil::findAll(GameObjectType::MILK_GENERATOR, _board);
  if (hasMilk) {
    const std::vector<GameObject*> milk = GameObjectUtil::findAll(GameObjectType::MILK, _board);
    sources.insert(sources.end(), milk.begin(), milk.end());
  }
  _board.random().shuffle(sources);
  for (GameObject* source : sources) {
    // A source with no room passes the turn to the next, and the first that grows ends the turn.
    if (growFrom(*source)) return;
  }
}

bool MilkManager::canSwallow(const GameObject& piece, const GameObject& source) const {
  const Direction way = source.directionTo(piece);
  const bool isCaged = piece.modifier() && piece.modifier()->type() == GameObjectType::CAGE;
  // The border is asked for from both cells, so a wall on either side stops the milk. Pieces
  // marked REPLACED, such as one awaiting its snake egg, are left alone.
  return (piece.matchable() || piece.type() == GameObjectType::RAINBOW) && !piece.has(REPLACED) && !isCaged &&
         !_board.isClosed(source.xGrid(), source.yGrid(), way) &&
         !_board.isClosed(piece.xGrid(), piece.yGrid(), getOpposite(way));
}

bool MilkManager::growFrom(GameObject& source) {
  std::vector<Direction> ways = {Direction::W, Direction::E, Direction::S, Direction::N};
  _board.random().shuffle(ways);
  for (Direction way : ways) {
    const int x = source.xGrid() + stepX(way), y = source.yGrid() + stepY(way);
    const rt::Ref<GameObject> piece = _board.isOnBoard(x, y) ? _board.getObject(x, y) : nullptr;
    if (!piece || !canSwallow(*piece, source)) continue;
    const rt::Ref<GameObject> made = GameObjectFactory::createModel(GameObjectType::MILK, x, y, _board);
    auto& milk = static_cast<MilkObject&>(*made);
    milk.spawnDirection = way;
    milk.fromGenerator = source.type() == GameObjectType::MILK_GENERATOR;
    if (const rt::Ref<GameObjectModifier> worn = piece->modifier()) worn->explode();
    // The piece is swallowed rather than broken by hits, so its place under the cap is given back
    // here.
    _board.rules().maxSpawnManager().minusMaxSpawnNumber(piece->type());
    _board.morphObject(*piece, made);
    _board.presenter().playSound("sound_expand_milk");
    if (milk.fromGenerator) _board.presenter().playEffect(source, "stir");
    return true;
  }
  return false;
}

}  // namespace match
