#pragma once

#include <vector>

#include "logic/BoardGrid.h"
#include "logic/BoardMatcher.h"
#include "model/Board.h"
#include "runtime/core/Random.h"

namespace match {

class BoardFactory;

// Searches for swaps that would match, for hints, for the computer's own play and to tell a dead board;
// shuffles; and builds a level's first board, which must not match yet. Searches end after a fixed number of
// tries, so that a slow machine gets the same board as a fast one.
class BoardMoveMaker {
 public:
  struct Move {
    GameObject* first = nullptr;
    GameObject* second = nullptr;
    Direction direction = Direction::NONE;
    explicit operator bool() const { return first; }
  };

  explicit BoardMoveMaker(Board& board);

  bool hasValidMove();
  // A hint: any valid move. Draws from a source of its own and changes nothing on the board.
  Move getRandomMove();
  // With that chance any valid move, else the best by goals, match and row.
  Move getAIMove(double fractionRandom);
  // False when no arrangement was found; the pieces then stay.
  bool shuffle(bool isBooster = false);
  std::vector<GameObject*> getShuffleObjects(bool breakNoShuffleSpecifier = false);

  void create(BoardFactory& factory);
  void removeMatchesByChangeColor();

 private:
  // Keeps the wait on a phone below what a player notices; a board that can be shuffled needs a few dozen.
  static constexpr int SHUFFLE_TRIES = 3000;
  static constexpr int FIRST_BOARD_PASSES = 100;

  struct Judged {
    rt::Ref<MatchCombo> match;
    double goals = 0;
  };

  // All cells in the order that the shuffle gives; the grid is read afresh.
  template <class Shuffle>
  void orderPlaces(const Shuffle& shuffle);
  Move firstValidMove();
  Move bestMove();
  Move moveAt(int place, Direction direction) const;
  Judged judge(const Move& move);
  double goalGain(const MatchCombo& match) const;
  static bool isBetter(const Judged& one, const Judged& other);

  bool rearrange(const std::vector<GameObject*>& candidates);
  std::vector<GameObject*> randomGroup() const;
  bool isChangeable(const GameObject& piece) const;
  void changeColor(GameObject& piece);
  bool changeGroupColor(const std::vector<GameObject*>& group);
  bool changeMatchingColors();

  Board& _board;
  BoardMatcher _matcher;
  BoardGrid _grid;
  std::vector<int> _places;
  rt::Random _hints;
};

}  // namespace match
