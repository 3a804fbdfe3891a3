#include "logic/EndGameBonusUtil.h"

#include <algorithm>
#include <memory>
#include <span>

#include "logic/ObjectBreakerUtil.h"
#include "model/MatchManager.h"

namespace match {
namespace {

using Kind = EndGameBonusUtil::Kind;
using Type = GameObjectType;

// Between one move and the next, and after the last one.
constexpr double INTERVAL = 0.2, PAUSE_AFTER = 3 * INTERVAL;
// For all moves that bring their points alone: many of them share it.
constexpr double LONGEST = 6;

constexpr Type LINE_BREAKERS[] = {Type::ROW_BREAKER, Type::COLUMN_BREAKER};
constexpr Type BOMBS[] = {Type::BOMB_BREAKER};
constexpr Type DIAMONDS[] = {Type::GENERIC_BOMB_BREAKER};
constexpr Type X_BREAKERS[] = {Type::GENERIC_X_BREAKER};

std::span<const Type> specialsOf(Kind kind) {
  switch (kind) {
    case Kind::LINE_BREAKER:
      return LINE_BREAKERS;
    case Kind::BOMB:
      return BOMBS;
    case Kind::DIAMOND:
      return DIAMONDS;
    case Kind::X_BREAKER:
      return X_BREAKERS;
    default:
      return {};
  }
}

void addPoints(Board& board) {
  board.events.send(
      {.type = BoardEventType::ADDED_EXTRA_MOVE_POINTS, .number = EndGameBonusUtil::POINTS_PER_MOVE});
}

// The player has seen enough, and the level is over.
bool isSkipped(const Board& board) {
  return board.paused;
}

void spendMove(Board& board) {
  board.rules().setMove(board.rules().move() + 1);
}

// Moves for which there was no piece left bring their points alone; then the board settles,
// and the specials go off.
void processPostMorphRemainingMoves(Board& board) {
  const int left = board.rules().moveLeft();
  const double interval = std::min(INTERVAL, LONGEST / std::max(left, 1));
  for (int k = 1; k <= left; ++k) {
    board.presenter().delayedCall(interval * k, board, [&board] {
      if (isSkipped(board)) return;
      spendMove(board);
      addPoints(board);
    });
  }
  board.presenter().delayedCall(interval * left + PAUSE_AFTER, board, [&board] { board.resettle(); });
}

std::vector<rt::Ref<GameObject>> pickPieces(Board& board) {
  std::vector<rt::Ref<GameObject>> pieces;
  for (const rt::Ref<GameObject>& piece : board.objects()) {
    if (piece && piece->type() == Type::MATCH_OBJECT) pieces.push_back(piece);
  }
  board.random().shuffle(pieces);
  const auto moves = static_cast<size_t>(std::max(board.rules().moveLeft(), 0));
  if (pieces.size() > moves) pieces.resize(moves);
  return pieces;
}

}  // namespace

void EndGameBonusUtil::spawn(Kind kind, Board& board) {
  const std::span<const Type> specials = specialsOf(kind);
  const std::vector<rt::Ref<GameObject>> pieces = pickPieces(board);
  if (specials.empty() || pieces.empty()) return processPostMorphRemainingMoves(board);

  auto flying = std::make_shared<size_t>(pieces.size());
  for (size_t i = 0; i < pieces.size(); ++i) {
    auto land = [&board, piece = pieces[i], specials, flying] {
      board.presenter().playSound("sound_piece_landing");
      if (GameObject* special = ObjectBreakerUtil::morphObjectTo(piece.get(), specials)) {
        board.events.send({.type = BoardEventType::FORCE_SHOW_OBJECT_SCORE,
                           .object = special,
                           .text = std::to_string(POINTS_PER_MOVE)});
      }
      addPoints(board);
      if (--*flying == 0) processPostMorphRemainingMoves(board);
    };
    board.presenter().delayedCall(INTERVAL * static_cast<double>(i + 1), board,
                                  [&board, piece = pieces[i], land] {
                                    if (isSkipped(board)) return;
                                    board.presenter().playSound("sound_piece_flying");
                                    board.presenter().flyStar(*piece, land);
                                    spendMove(board);
                                  });
  }
}

void EndGameBonusUtil::addObjectsToExplode(Board& board) {
  for (const rt::Ref<GameObject>& piece : board.objects()) {
    if (!piece) continue;
    const bool isSpecial =
        piece->type() == Type::RAINBOW || (piece->type() != Type::MATCH_OBJECT && piece->matchable());
    if (isSpecial) board.explodeQueue.push_back(piece);
  }
}

}  // namespace match
