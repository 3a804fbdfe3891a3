/*
 * Carries out one break step in two stages: it first collects pieces in _exploding from the queue,
 * the swapped pair, the matches and the self-exploders, then explodes them together. Specials
 * earned on the way wait in _specials until the explosions are done. Both lists are emptied at the
 * start of reduce, so nothing carries over between steps.
 */
#include "logic/BoardReducer.h"

#include <algorithm>

#include "logic/EndGameBonusUtil.h"
#include "model/MatchManager.h"

namespace match {

BoardReducer::BoardReducer(Board& board) : _board(board), _matcher(board), _spawner(board) {}

void BoardReducer::gather(GameObject& piece) {
  // A piece can be collected from several sources, such as two matches, but must explode once. The
  // pieces explode in the order in which they were first gathered.
  if (std::find(_exploding.begin(), _exploding.end(), &piece) == _exploding.end())
    _exploding.emplace_back(&piece);
}

void BoardReducer::spawnFrom(MatchCombo& match) {
  if (rt::Ref<GameObject> special = _spawner.spawnFromMatch(match)) _specials.push_back(std::move(special));
}

// One piece a step, the last queued first; those that went off meanwhile fall out of the queue.
void BoardReducer::takeFromQueue() {
  while (!_board.explodeQueue.empty()) {
    rt::Ref<GameObject> piece = std::move(_board.explodeQueue.back());
    _board.explodeQueue.pop_back();
    if (piece->has(EXPLODED) || piece->isDisposed()) continue;
    piece->mark(FROM_EXPLODE_QUEUE);
    gather(*piece);
    return;
  }
}

void BoardReducer::gatherCombination(MatchCombo& combination) {
  spawnFrom(combination);
  for (const rt::Ref<GameObject>& piece : combination.matches) {
    piece->mark(DIRECT_MATCH);
    // The pair's joint effect is started by applyBreakerFromMatch in reduce, so the pieces are
    // disarmed before they explode.
    piece->disarm();
    gather(*piece);
  }
  _board.events.send({BoardEventType::MATCH, nullptr, &combination});
}

void BoardReducer::gatherMatch(MatchCombo& match, bool isPlayersMatch) {
  spawnFrom(match);
  if (match.matchPiece) match.matchPiece->mark(MATCH_EXPLODER_CENTER);
  for (const rt::Ref<GameObject>& piece : match.matches) {
    // Stored now because the piece explodes later in the step, when the match is no longer at
    // hand.
    if (piece->type() == GameObjectType::MATCH_EXPLODER) piece->matchExploderType = match.type;
    piece->mark(DIRECT_MATCH);
    gather(*piece);
  }
  // In a cascade reduce has no swapped pair, so matches there are not collected.
  if (isPlayersMatch) _board.collectMatch(match.type);
  _board.events.send({BoardEventType::MATCH, nullptr, &match});
}

void BoardReducer::gatherSelfExploders(GameObject* first, GameObject* second) {
  GameObject* const swapped[] = {first, second};
  const AbstractBoard::Objects& pieces = _board.objects();
  for (size_t key = 0; key < pieces.size(); ++key) {
    GameObject* piece = pieces[key].get();
    // Without a swap the piece gets null, not an array of two nulls.
    if (!piece || !piece->willSelfExplode(_matcher, first ? swapped : nullptr)) continue;
    piece->mark(SELF_EXPLODED);
    gather(*piece);
  }
}

bool BoardReducer::reduce(GameObject* first, GameObject* second) {
  _exploding.clear();
  _specials.clear();
  if (_board.rules().gameState() == GameState::GAME_COMPLETE) EndGameBonusUtil::addObjectsToExplode(_board);
  takeFromQueue();

  rt::Ref<MatchCombo> combination =
      first && second ? _matcher.getSwappedObjectsMatch(*first, *second) : nullptr;
  if (combination) gatherCombination(*combination);
  for (const rt::Ref<MatchCombo>& match : _matcher.getAllMatchesOnBoard())
    gatherMatch(*match, first != nullptr);
  gatherSelfExploders(first, second);
  // Waits until gathering is over, and comes before the first explosion.
  if (combination) _spawner.applyBreakerFromMatch(*combination);

  for (const rt::Ref<GameObject>& piece : _exploding) piece->explode();
  // Only now, so that a special takes the cell of the piece that it was made from.
  _board.addObjects(_specials);
  _board.send(BoardEventType::REDUCE_STEP_COMPLETE);
  _board.send(BoardEventType::REDUCE_STEP_COMPLETE_TWO);
  return !_exploding.empty();
}

}  // namespace match
