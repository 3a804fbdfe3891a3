/*
 * Finds swaps that would match, chooses one at random or by merit, rearranges the pieces of a
 * stuck board and recolours a new one until nothing matches. Move searches and shuffles first read
 * the board into _grid and try things there; judging a move swaps the real pieces for a moment and
 * puts them back. The two move searches walk _places, so orderPlaces must fill it and refresh the
 * grid before them. Recolouring works on the board's pieces directly, through _matcher.
 */
#include "logic/BoardMoveMaker.h"

#include <algorithm>

#include "model/BoardFactory.h"
#include "model/GameObjectUtil.h"
#include "model/MatchManager.h"

namespace match {
namespace {

// Two directions are enough when all cells are visited: a swap to the south or west is the same
// pair seen from its other cell.
constexpr Direction MOVES[] = {Direction::N, Direction::E};

// Pieces that a shuffle must leave in their cell, because of what lies on the cell rather than a
// mark on the piece itself.
bool isPinned(const AbstractBoard& board, const GameObject& piece) {
  if (board.getObject(piece.xGrid(), piece.yGrid(), GameObjectType::DISPLAY_CASE)) return true;
  return GameObjectUtil::hasTileSpecifier(piece, "no_shuffle");
}

}  // namespace

BoardMoveMaker::BoardMoveMaker(Board& board) : _board(board), _matcher(board) {}

bool BoardMoveMaker::hasValidMove() {
  _grid.read(_board);
  return _grid.hasValidMove();
}

template <class Shuffle>
void BoardMoveMaker::orderPlaces(const Shuffle& shuffle) {
  _grid.read(_board);
  // Starts from the same column by column list each time, so the result depends on the random
  // source and not on the order that the last search left behind.
  _places.clear();
  for (int x = 0; x < _grid.width(); ++x) {
    for (int y = 0; y < _grid.height(); ++y) _places.push_back(_grid.place(x, y));
  }
  shuffle(_places);
}

BoardMoveMaker::Move BoardMoveMaker::moveAt(int place, Direction direction) const {
  const int x = _grid.xOf(place), y = _grid.yOf(place);
  return {_board.getObject(x, y), _board.getObject(x + stepX(direction), y + stepY(direction)), direction};
}

BoardMoveMaker::Move BoardMoveMaker::firstValidMove() {
  // The first hit wins, so the random choice lies wholly in the order of _places. With no valid
  // move the result is an empty Move, which tests as false.
  for (int place : _places) {
    for (Direction direction : MOVES) {
      if (_grid.isValidMove(place, direction)) return moveAt(place, direction);
    }
  }
  return {};
}

BoardMoveMaker::Move BoardMoveMaker::getRandomMove() {
  orderPlaces([this](std::vector<int>& places) {
    // Settles the list from its end: with 5 places left, index 4 swaps with a drawn one. Drawing
    // from _hints keeps the board's own random sequence where it was, so showing a hint does not
    // alter later spawns.
    for (size_t left = places.size(); left > 1; --left) {
      std::swap(places[left - 1], places[static_cast<size_t>(_hints.below(static_cast<int>(left)))]);
    }
  });
  return firstValidMove();
}

BoardMoveMaker::Move BoardMoveMaker::getAIMove(double fractionRandom) {
  // The order matters to bestMove as well, since it keeps the earlier of two equal moves.
  orderPlaces([this](std::vector<int>& places) { _board.random().shuffle(places); });
  return _board.random().nextNumber() <= fractionRandom ? firstValidMove() : bestMove();
}

// A move replaces the best so far only if it is strictly better, so among equals the shuffled
// order decides. A swap without a match cannot displace one that has a match.
BoardMoveMaker::Move BoardMoveMaker::bestMove() {
  Move best;
  Judged bestJudged;
  for (int place : _places) {
    for (Direction direction : MOVES) {
      if (!_grid.isValidMove(place, direction)) continue;
      const Move move = moveAt(place, direction);
      Judged judged = judge(move);
      // A swap of two specials makes no match to judge: any other move replaces it.
      if (best && bestJudged.match && !isBetter(judged, bestJudged)) continue;
      best = move;
      bestJudged = std::move(judged);
    }
  }
  return best;
}

// The better of the two matches that the swap would make. The board and the pieces' stamps stay as they were.
BoardMoveMaker::Judged BoardMoveMaker::judge(const Move& move) {
  // The second exchange puts the pieces back in their cells, and the saved stamps restore
  // lastMove. Both matches must be looked up between the two exchanges, while the swap is in
  // place.
  const int32_t stamps[] = {move.first->lastMove, move.second->lastMove};
  _board.exchange(*move.first, *move.second);
  Judged first{_matcher.getMatchOnObject(*move.first)}, second{_matcher.getMatchOnObject(*move.second)};
  _board.exchange(*move.first, *move.second);
  move.first->lastMove = stamps[0];
  move.second->lastMove = stamps[1];
  for (Judged* judged : {&first, &second}) {
    if (judged->match) judged->goals = goalGain(*judged->match);
  }
  // isBetter may only be asked once the second match is known to exist. On a tie the second is
  // returned.
  return !second.match || isBetter(first, second) ? first : second;
}

double BoardMoveMaker::goalGain(const MatchCombo& match) const {
  double gain = 0;
  for (const rt::Ref<LevelRequirementDef>& goal : _board.goals) {
    if (goal->isItemizedGoal()) gain += _board.rules().canMatchObjectOrTarget(*goal, match);
  }
  return gain;
}

// Compares goals first, then the match type with the lower enum value, then the lower row: at
// equal goals and type, a match piece in row 2 beats one in row 5. `other` must hold a match,
// which both callers check beforehand; `one` may lack it.
bool BoardMoveMaker::isBetter(const Judged& one, const Judged& other) {
  if (!one.match) return false;
  if (one.goals != other.goals) return one.goals > other.goals;
  if (one.match->type != other.match->type) return one.match->type < other.match->type;
  return one.match->matchPiece && other.match->matchPiece &&
         one.match->matchPiece->yGrid() < other.match->matchPiece->yGrid();
}

std::vector<GameObject*> BoardMoveMaker::getShuffleObjects(bool breakNoShuffleSpecifier) {
  std::vector<GameObject*> candidates;
  for (const rt::Ref<GameObject>& piece : _board.objects()) {
    if (!piece || !piece->isFamily()) continue;
    // Clears the mark for good, and on every family piece, including those that the test below
    // then leaves out.
    if (breakNoShuffleSpecifier) piece->specifiers &= static_cast<uint8_t>(~NO_SHUFFLE_SPECIFIER);
    if (piece->interactable() && !piece->hasSpecifier(NO_SHUFFLE_SPECIFIER) && !isPinned(_board, *piece)) {
      candidates.push_back(piece.get());
    }
  }
  return candidates;
}

bool BoardMoveMaker::shuffle(bool isBooster) {
  // The second attempt runs only if the first fails, and can draw on more pieces because it lifts
  // the no-shuffle marks.
  return rearrange(getShuffleObjects(isBooster)) || rearrange(getShuffleObjects(true));
}

// Tries orders on the grid, and moves the pieces themselves once one is good.
bool BoardMoveMaker::rearrange(const std::vector<GameObject*>& candidates) {
  if (candidates.size() < 2) return false;
  // Read afresh because a failed earlier attempt leaves the grid in its last tried order.
  _grid.read(_board);
  std::vector<int> places;
  for (const GameObject* piece : candidates) places.push_back(_grid.place(piece->xGrid(), piece->yGrid()));
  // Which of the candidates stands at the i-th place now.
  std::vector<size_t> order(candidates.size());
  for (size_t i = 0; i < order.size(); ++i) order[i] = i;

  for (int tries = 0; tries < SHUFFLE_TRIES; ++tries) {
    for (size_t left = order.size(); left > 1; --left) {
      // Each swap is made in `order` and on the grid alike, so the two keep describing the same
      // arrangement. A failed try is not undone; the next one shuffles on from it.
      const size_t drawn = _board.random().select(left);
      std::swap(order[left - 1], order[drawn]);
      _grid.exchange(places[left - 1], places[drawn]);
    }
    // A good arrangement has no match yet, but at least one swap that makes one.
    if (_grid.hasMatches() || !_grid.hasValidMove()) continue;
    // Holds a reference to each piece while cells are overwritten one after another; otherwise a
    // piece that is still to be placed could lose its last owner.
    std::vector<rt::Ref<GameObject>> pieces(candidates.begin(), candidates.end());
    for (size_t i = 0; i < order.size(); ++i) {
      // With order[0] equal to 3, the fourth candidate goes to the first place.
      GameObject& piece = *pieces[order[i]];
      piece.setCell(_grid.xOf(places[i]), _grid.yOf(places[i]));
      _board.setObject(piece.xGrid(), piece.yGrid(), Layer::PIECES, &piece);
    }
    return true;
  }
  return false;
}

void BoardMoveMaker::create(BoardFactory& factory) {
  factory.create(_board, *_board.level());
  removeMatchesByChangeColor();
}

// Cells that the level calls "random" share one colour and only change it together.
std::vector<GameObject*> BoardMoveMaker::randomGroup() const {
  std::vector<GameObject*> group;
  for (int key = 0; key < _board.cells(); ++key) {
    GameObject* piece = _board.objects()[static_cast<size_t>(key)].get();
    const bool belongs = piece && (piece->isFamily() || piece->type() == GameObjectType::CALAVERAS);
    if (belongs && _board.levelColor(key) == MatchColor::RANDOM) group.push_back(piece);
  }
  return group;
}

// Only colours that the level left open may change one by one. Designed colours stay, and random
// ones change through their group.
bool BoardMoveMaker::isChangeable(const GameObject& piece) const {
  const MatchColor designed = _board.levelColor(piece.key());
  return piece.isFamily() && (designed == MatchColor::NONE || designed == MatchColor::ANY);
}

void BoardMoveMaker::changeColor(GameObject& piece) {
  ColorWeights others = _board.getFinalColorSet();
  if (others.isEmpty()) others = ColorWeights::all();
  // With its weight at 0 the present colour is out of the draw. If the draw yields no colour, the
  // piece keeps the one it has.
  others.set(piece.color(), 0);
  const MatchColor color = selectColor(others, _board.random());
  if (color != MatchColor::NONE) piece.setColor(color);
}

bool BoardMoveMaker::changeGroupColor(const std::vector<GameObject*>& group) {
  bool changed = false;
  for (const GameObject* member : group) {
    // One clashing member is enough to recolour the whole group. Changeable pieces that match
    // after that are then changed on their own, so that they give way to the group's new colour.
    if (!_matcher.hasMatchOnObject(member) && !_matcher.sameColorAsNearDefinedObject(*member)) continue;
    changed = true;
    _board.randomColor = selectColor(_board.getFinalColorSet(), _board.random());
    for (GameObject* piece : group) piece->setColor(_board.randomColor);
    for (const rt::Ref<GameObject>& piece : _board.objects()) {
      if (piece && isChangeable(*piece) && _matcher.hasMatchOnObject(piece.get())) changeColor(*piece);
    }
  }
  return changed;
}

bool BoardMoveMaker::changeMatchingColors() {
  bool changed = false;
  for (const rt::Ref<GameObject>& piece : _board.objects()) {
    if (!piece || (!_matcher.hasMatchOnObject(piece.get()) && !_matcher.sameColorAsNearNotAnyObject(*piece)))
      continue;
    // Counts even if this piece is fixed, so that another pass checks whether its changeable
    // neighbours have resolved the match.
    changed = true;
    if (isChangeable(*piece)) changeColor(*piece);
  }
  return changed;
}

void BoardMoveMaker::removeMatchesByChangeColor() {
  const std::vector<GameObject*> group = randomGroup();
  for (int pass = 0; pass < FIRST_BOARD_PASSES; ++pass) {
    // While the group still changes, the single pieces wait for a later pass. The loop ends when
    // neither step finds anything to do; the limit stops it on levels whose fixed colours keep
    // matching.
    if (!changeGroupColor(group) && !changeMatchingColors()) return;
  }
}

}  // namespace match
