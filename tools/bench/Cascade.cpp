// The game itself at its busiest: two rainbows clear a full board, bombs go off, everything falls.

#include <algorithm>
#include <array>
#include <vector>

#include "Bench.h"
#include "PlayedGame.h"
#include "assets/FileLoader.h"
#include "logic/ObjectBreakerUtil.h"
#include "model/MatchManager.h"

namespace bench {
namespace {

using match::GameObjectType;

// Frame times of one kind, gathered first and read as shares afterwards. The list needs no order
// while it grows, because share() sorts it.
struct Times {
  std::vector<double> all;
  // Takes seconds and keeps milliseconds, so that share() answers in the unit of the report.
  void add(double seconds) { all.push_back(seconds * 1000); }
  double share(double part) {
    // Sorts in place, then picks by rank: of 101 times, a part of 0.5 gives index 50, and a part
    // of 1 gives the last, which is the slowest. An empty list gives 0.
    std::sort(all.begin(), all.end());
    return all.empty() ? 0 : all[static_cast<size_t>(part * static_cast<double>(all.size() - 1))];
  }
};

void sayTimes(const std::string& what, Times& times) {
  say(what + ", half of the frames", times.share(0.5), "ms");
  say(what + ", 99 of 100", times.share(0.99), "ms");
}

}  // namespace

void cascade() {
  // As players have it: pictures are unpacked before they are seen.
  match::FileLoader::unpacksAll = true;
  PlayedGame game("1_14");
  game.awaitMove();
  match::Board& board = game.board();
  // The level mustn't end in the middle.
  constexpr int never = 1000000;
  for (const auto& goal : board.goals) goal->value = never;
  board.limit->value = never;

  constexpr std::array<GameObjectType, 2> pairs[] = {
      {GameObjectType::RAINBOW, GameObjectType::RAINBOW},
      {GameObjectType::BOMB_BREAKER, GameObjectType::BOMB_BREAKER},
      {GameObjectType::RAINBOW, GameObjectType::ROW_BREAKER},
      {GameObjectType::BOMB_BREAKER, GameObjectType::X_BREAKER},
      {GameObjectType::RAINBOW, GameObjectType::CANDY_BUTTERFLY},
      {GameObjectType::ROW_BREAKER, GameObjectType::BOMB_BREAKER},
  };
  Times steps, pictures, whole;
  double worked = 0;
  int turns = 0;
  for (const auto& pair : pairs) {
    // With a board of 8 by 8 this is (4, 4), and the second of the pair lies to its right at (5,
    // 4), so the swipe east swaps the two.
    const int x = board.width() / 2, y = board.height() / 2;
    for (int i = 0; i < 2; ++i)
      match::ObjectBreakerUtil::morphObjectTo(board.getObject(x + i, y),
                                              std::array{pair[static_cast<size_t>(i)]});
    // Half a second of game time to show the new pair, left out of the figures.
    for (int i = 0; i < 30; ++i) game.show(FRAME);
    board.swipeObject(*board.getObject(x, y), *board.getObject(x + 1, y), match::Direction::E);
    // At most 1500 frames, which is 25 seconds of game time, so a turn that doesn't settle can't
    // hold up the rest.
    for (int i = 0; i < 1500 && !board.interactable(); ++i) {
      const double start = now(), before = processorSeconds();
      game.engine.frame(FRAME);
      const double moved = now();
      // What looks like the frame before it is none of the busy ones.
      if (!game.draw()) continue;
      const double end = now();
      // Counted across the process's threads, so it can exceed the time that passed on the clock.
      worked += processorSeconds() - before;
      steps.add(moved - start);
      pictures.add(end - moved);
      whole.add(end - start);
    }
    // Adds 1 for a turn that settled and 0 for one that the limit of frames cut off.
    turns += board.interactable();
  }
  sayTimes("a full board in a cascade: the game's own share", steps);
  say("  the slowest", steps.share(1), "ms");
  sayTimes("  its picture", pictures);
  say("  its picture, the slowest", pictures.share(1), "ms", 33,
      "software fills three to four screens of pixels, and compiles each way to draw when it first comes");
  sayTimes("  both (at most 16)", whole);
  // The divisor is at least 1, so a run without a drawn frame doesn't divide by zero.
  say("  both, of processor time, on average",
      1000 * worked / static_cast<double>(std::max<size_t>(whole.all.size(), 1)), "ms");
  say("  frames in which something moved", static_cast<double>(whole.all.size()), "");
  say("  turns that came to their end, of 6", turns, "");
}

}  // namespace bench
