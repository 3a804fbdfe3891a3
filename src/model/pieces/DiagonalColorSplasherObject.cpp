/*
 * Lets a hit only arm the flask and saves the burst for the end of the move. doExplode() sets
 * _willSplash, onMoveDone() starts the animation once, and splash() then dyes the corner pieces
 * and really explodes the flask.
 */
#include "model/pieces/DiagonalColorSplasherObject.h"

#include <algorithm>

#include "model/GameObjectUtil.h"

namespace match {
namespace {

uint8_t bitOf(MatchColor color) {
  return static_cast<uint8_t>(1 << static_cast<int>(color));
}

}  // namespace

void DiagonalColorSplasherObject::onMade(const ObjectRecord&) {
  board().events.on<&DiagonalColorSplasherObject::onMoveDone>(BoardEventType::VALID_MOVE_COMPLETE_FINISHED,
                                                              *this);
}

void DiagonalColorSplasherObject::doExplode() {
  // It stands until it bursts.
  explodeCount = 0;
  board().presenter().playSound("sound_taffy");
  board().presenter().queueEmpty();
  if (std::exchange(_willSplash, true)) return;
  board().presenter().playEffect(*this, "fill");
}

void DiagonalColorSplasherObject::onMoveDone() {
  constexpr double BURSTING = 0.8;
  // The order of the tests matters: only an armed flask sets _isBursting, which keeps a later
  // event from starting a second burst.
  if (!_willSplash || std::exchange(_isBursting, true)) return;
  board().presenter().play(
      *this, AnimationType::DEFAULT, nullptr,
      [flask = rt::Ref<DiagonalColorSplasherObject>(this)] { flask->splash(); }, BURSTING);
}

void DiagonalColorSplasherObject::splash() {
  if (isDisposed()) return;
  for (Direction way : {Direction::SW, Direction::NW, Direction::NE, Direction::SE}) {
    if (GameObject* piece = board().getObject(xGrid() + stepX(way), yGrid() + stepY(way))) dye(*piece);
  }
  board().presenter().playSound("berry_bomb_explode");
  mark(SELF_EXPLODED);
  // doExplode() sets the count back to 0 with each hit, so it is filled here before the real
  // explosion.
  explodeCount = explodeNum;
  doBaseExplode();
}

// Where several flasks of one move meet, a colour that the level asks for wins, and else chance.
void DiagonalColorSplasherObject::dye(GameObject& piece) const {
  if (!GameObjectUtil::isMatchObject(piece) || !piece.matchable() || !isMatchColor(piece.color()) ||
      piece.color() == color())
    return;
  // dyes gathers the flask colours of one swap; the first flask of a later swap empties it.
  if (std::exchange(piece.dyedSwap, board().swaps()) != board().swaps()) piece.dyes = 0;
  piece.dyes |= bitOf(color());
  // A red piece dyed by a blue and then a green flask has both bits. If the goals name only green
  // of the two, green is certain; if they name neither, chance picks between them.
  std::vector<MatchColor> all, wanted;
  for (MatchColor each : MATCH_COLORS) {
    if (!(piece.dyes & bitOf(each))) continue;
    all.push_back(each);
    const auto& goals = board().goals;
    if (std::any_of(goals.begin(), goals.end(), [each](const auto& goal) { return goal->color == each; }))
      wanted.push_back(each);
  }
  const std::vector<MatchColor>& choice = wanted.empty() ? all : wanted;
  piece.setColor(choice[board().random().select(choice.size())]);
  board().presenter().changed(piece);
  board().presenter().playEffect(piece, "dyeEffect");
}

BOARD_PIECE(DiagonalColorSplasherObject)

}  // namespace match
