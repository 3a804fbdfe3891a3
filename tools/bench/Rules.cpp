// The rules without pictures, as the level makers' figures are made: 25 moves, against the least that such a
// game can be.

#include <array>
#include <utility>

#include "Bench.h"
#include "model/QuietBoard.h"
#include "runtime/core/Json.h"
#include "runtime/core/Random.h"

namespace bench {
namespace {

constexpr int SIZE = 8, COLORS = 5, MOVES = 25, ROUNDS = 40;

// A flat array that knows matches only: three alike go, the others fall, new ones come.
class FlatGame {
 public:
  // Plays one game from an empty board. It ends after 25 moves, or sooner if no swap makes a
  // match.
  void play() {
    _cells.fill(0);
    // Marks each column as having gaps, so the first refill fills the whole board.
    _gaps = ~0u;
    refill();
    while (clearMatches()) refill();
    for (int i = 0; i < MOVES && swapTwo(); ++i)
      while (clearMatches()) refill();
  }

 private:
  // Two empty cells on each side of the board let isMatch() look two steps away without testing
  // for the edge. The cells run from place(0, 0) = 26 to place(7, 7) = 117, in an array of 144.
  static constexpr int STRIDE = SIZE + 4;
  static constexpr size_t place(int x, int y) { return static_cast<size_t>((y + 2) * STRIDE + x + 2); }

  bool isMatch(size_t at) const {
    const uint8_t color = _cells[at];
    if (!color) return false;
    for (const size_t step : {size_t(1), size_t(STRIDE)}) {
      const bool before = _cells[at - step] == color, after = _cells[at + step] == color;
      // The cell may be the middle of three, the last of three or the first of three. The nearer
      // neighbour is tested first in each case.
      if ((before && (after || _cells[at - 2 * step] == color)) || (after && _cells[at + 2 * step] == color))
        return true;
    }
    return false;
  }
  bool swapTwo() {
    const int start = _random.below(SIZE * SIZE);
    for (int i = 0; i < SIZE * SIZE; ++i) {
      // Goes once round the board from a random cell: from 60, the tenth step on is 70 % 64 = 6.
      // The first swap found that makes a match is the move.
      const int cell = (start + i) % (SIZE * SIZE);
      const size_t at = place(cell % SIZE, cell / SIZE);
      for (const size_t other : {at + 1, at + STRIDE}) {
        // A zero here is the rim, since the board is full when a move is made.
        if (!_cells[other]) continue;
        std::swap(_cells[at], _cells[other]);
        if (isMatch(at) || isMatch(other)) return true;
        // Undoes a swap that made no match, so the board is unchanged when false is returned.
        std::swap(_cells[at], _cells[other]);
      }
    }
    return false;
  }
  bool clearMatches() {
    std::array<size_t, SIZE * SIZE> gone;
    size_t count = 0;
    for (int y = 0; y < SIZE; ++y)
      for (int x = 0; x < SIZE; ++x)
        if (isMatch(place(x, y))) gone[count++] = place(x, y), _gaps |= 1u << x;
    // Emptied only after the whole board was searched, or the first cell to go would break up the
    // match of its neighbours.
    for (size_t i = 0; i < count; ++i) _cells[gone[i]] = 0;
    return count > 0;
  }
  void refill() {
    for (int x = 0; x < SIZE; ++x) {
      if (!(_gaps >> x & 1)) continue;
      int filled = 0;
      // Moves what is left towards y = 0 in its old order: 3, 0, 0, 2 becomes 3, 2 and then new
      // colours. `filled` doesn't pass y, so no cell is overwritten before it is read.
      for (int y = 0; y < SIZE; ++y)
        if (const uint8_t color = _cells[place(x, y)]) _cells[place(x, filled++)] = color;
      for (; filled < SIZE; ++filled)
        _cells[place(x, filled)] = static_cast<uint8_t>(1 + _random.below(COLORS));
    }
    _gaps = 0;
  }

  std::array<uint8_t, STRIDE * STRIDE> _cells{};
  unsigned _gaps = 0;  // a bit for each column
  // A fixed seed, so each run of the program plays the same games.
  rt::Random _random{5};
};

rt::Ref<match::LevelDef> plainLevel() {
  auto level = rt::make<match::LevelDef>();
  // The goal is a billion points, so that the limit of moves ends the game and not a win.
  level->fromJSONObject(rt::parseJson(R"({"episode": 1, "game": 1, "numericId": 1, "scores": [1, 2, 3],
    "color_table": [{"id": "0", "red": 1, "blue": 1, "green": 1, "yellow": 1, "purple": 1}],
    "goals": [{"type": "score", "value": 1000000000}]})"));
  level->width = level->height = SIZE;
  level->limit = MOVES;
  return level;
}

}  // namespace

void rules() {
  FlatGame flat;
  match::BoardConfig config;
  config.matchScore.fill(50);
  config.objectScore.fill(10);
  match::QuietBoard<> game(config, {.aiMode = true, .aiManyMode = true, .aiLevel = 0}, 5);
  const rt::Ref<match::LevelDef> level = plainLevel();
  game.board->loadLevel(*level);
  // The flat game is far cheaper, so ten times as many are played for a time long enough to
  // measure.
  constexpr int FLAT_GAMES = 200, GAMES = 20;
  double flatTime = 0, time = 0;
  // Both take turns, so that a busy machine slows both.
  for (int round = 0; round < ROUNDS; ++round) {
    double start = processorSeconds();
    for (int i = 0; i < FLAT_GAMES; ++i) flat.play();
    flatTime += processorSeconds() - start;
    start = processorSeconds();
    for (int i = 0; i < GAMES; ++i) game.board->aiPlayOneGame();
    time += processorSeconds() - start;
  }
  // Divided by 8,000 and 800 games, which leaves seconds for one game of each.
  flatTime /= ROUNDS * FLAT_GAMES, time /= ROUNDS * GAMES;
  say("25 moves without pictures", time * 1e6, "µs");
  say("  a flat array that knows matches only", flatTime * 1e6, "µs");
  say("  ratio (at most 10)", time / flatTime, "");
}

}  // namespace bench
