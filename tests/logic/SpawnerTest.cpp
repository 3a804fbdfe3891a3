// What comes into the board, and where.

#include <gtest/gtest.h>

#include <algorithm>

#include "support/BoardFixture.h"

namespace match {
namespace {

using rt::Value;

// Makes nested level data short to write: a field's value may itself come from object() or from a
// list.
Value object(std::initializer_list<std::pair<std::string_view, Value>> fields) {
  Value made = Value::object();
  for (const auto& [key, value] : fields) made.set(key, value);
  return made;
}

// A percent of 1 means that the entry always comes, as the refills with 100 per cent breakers
// show. The goal is the progress from which the entry holds.
Value entry(const char* type, const char* color, double percent, int goal = 0) {
  return object({{"type", type}, {"color", color}, {"percent", percent}, {"goal", goal}});
}

// All that comes without a colour of its own is red.
void onlyRed(LevelDef& level) {
  level.colorTable.importColorTable(Value::list({object({{"id", "0"}, {"red", 1}})}), true);
}

// In the second drawing ? stands for any plain piece.
struct Refill {
  const char* what;
  const char* before;
  const char* after;
  // Left null, the level keeps the plain setup that the test gives it.
  void (*shape)(LevelDef& level) = nullptr;
  GameState state = GameState::GAME_PLAYING;
  // Of a hundred.
  int progress = 0;
};

void queue(LevelDef& level) {
  // The entries come from the back: the yellow breaker enters first and so ends at the bottom,
  // with blue and green above it. Their percent of 0 doesn't hold them back.
  level.forced_spawn_queue = Value::list({entry("match_object", "green", 0), entry("match_object", "blue", 0),
                                          entry("row_breaker", "yellow", 0)});
}
void tiers(LevelDef& level) {
  // The second entry takes over from the first at 50. At a progress of 49 the share is still 0 and
  // red pieces come; at 50 each new piece is a green breaker.
  level.spawn_table = Value::list({entry("row_breaker", "green", 0), entry("row_breaker", "green", 1, 50),
                                   entry("bomb_breaker", "blue", 0, 80)});
}
void caps(LevelDef& level) {
  // The share alone would fill the column with breakers. One is on the board already, so the cap
  // of two lets in a single one, and red pieces follow.
  level.spawn_table = Value::list({entry("row_breaker", "green", 1)});
  level.max_spawn_number = object({{"row_breaker", 2}});
}
// The left column has a spawner with its own tables and queue, the right one a plain one.
void named(LevelDef& level) {
  // These tables are the level's and serve the right column. The left one brings the blue piece of
  // its own queue first and then purple ones, even where the level's table would give breakers.
  tiers(level);
  level.spawners =
      object({{"A", object({{"name", "A"},
                            {"color_table", Value::list({object({{"id", "0"}, {"purple", 1}})})},
                            {"forced_spawn_queue", Value::list({entry("match_object", "blue", 0)})}})}});
  // The name in the cell's data ties the spawner to its entry above; the cell without data falls
  // back to the level's tables.
  level.layers.set("5", object({{"0_2", object({{"type", "spawner"}, {"data", object({{"name", "A"}})}})},
                                {"1_2", object({{"type", "spawner"}})}}));
}
void innerSpawner(LevelDef& level) {
  // No spawner stands over the second column, so its upper cells stay empty. The piece at its
  // bottom has come over from the first.
  level.layers.set("5", object({{"0_1", object({{"type", "spawner"}})}}));
}
// A collectible is due in every move; the first two columns show where they come.
void collectibles(LevelDef& level) {
  level.goals = Value::list({object({{"type", "collect"}, {"id", "1"}, {"value", 9}})});
  level.data = Value::list({object({{"type", "drop_down"}, {"collectible_spawn_interval", 1}})});
  // The level shows collectibles in columns 0 and 1, but the spawner of column 0 refuses them.
  // Column 2 has a spawner and shows none, so the one that is due comes in column 1.
  level.layers.set("5", object({{"0_2", object({{"type", "spawner"}, {"data", "no_drop_down"}})},
                                {"1_2", object({{"type", "spawner"}})},
                                {"2_2", object({{"type", "spawner"}})},
                                {"0_0", object({{"type", "collector"}})}}));
  for (const char* cell : {"0_0", "1_0"}) {
    Value pieces = level.layers["2"];
    pieces.set(cell, object({{"type", "drop_down_collectible"}}));
  }
}

const Refill REFILLS[] = {
    {"plain pieces over every column", ". b .\n. b .", "r b r\nr b r"},
    {"the queue from its end, then the table", ".\n.\n.\n.", "r\ng\nb\ny-", queue},
    {"the queue waits while a won level ends", ".\n.\n.\n.", "?\n?\n?\n?", queue, GameState::GAME_COMPLETE},
    {"a share that holds from half of the goals on: before", ".\n.", "r\nr", tiers, GameState::GAME_PLAYING,
     49},
    {"and after", ".\n.", "g-\ng-", tiers, GameState::GAME_PLAYING, 50},
    {"no specials once the level is won", ".\n.", "?\n?", tiers, GameState::GAME_COMPLETE, 100},
    {"no more than the cap, counting those on the board", ".\n.\n.\ny-", "r\nr\ng-\ny-", caps},
    {"a spawner's own queue, tables and colours", ". .\n. .\n. .", "p g-\np g-\nb g-", named,
     GameState::GAME_PLAYING, 50},
    {"its queue goes on after the win", ". .\n. .\n. .", "? ?\n? ?\nb ?", named, GameState::GAME_COMPLETE},
    {"under steel that stands over the spawner", "s .\n. .\n. .", "s .\nr .\nr r", innerSpawner},
    {"collectibles: last, one a move, where the level shows some", ". . .\n. . .\n. . .",
     "r c r\nr r r\nr r r", collectibles},
};

TEST(Spawner, Refills) {
  for (const Refill& refill : REFILLS) {
    BoardFixture game(refill.before, [&](LevelDef& level) {
      // Red colours and a goal of 100 points come first, so that a row's own shape may replace
      // either of them.
      onlyRed(level);
      level.goals = Value::list({object({{"type", "score"}, {"value", 100}})});
      if (refill.shape) refill.shape(level);
    });
    // With a goal of 100, the points are the percentage that the spawn tables compare with.
    game.board->goals[0]->current = refill.progress;
    game.rules().setGameState(refill.state);
    // The body is empty because merge() does the work; the loop ends when a call moves nothing and
    // brings nothing in.
    while (game.board->merge()) {
    }
    const std::string after = BoardFixture::tidy(refill.after);
    std::string text = game.text();
    // Both lengths bound the loop, so drawings of different sizes fail in the comparison and are
    // not read past their end.
    for (size_t i = 0; i < std::min(text.size(), after.size()); ++i) {
      // Just the letter is covered. A special would still show its second sign where the expected
      // drawing has a space, so ? doesn't let it pass as a plain piece.
      if (after[i] == '?') text[i] = '?';
    }
    EXPECT_EQ(text, after) << refill.what;
  }
}

}  // namespace
}  // namespace match
