// What matches, what it earns, and what two swapped specials do.

#include "logic/BoardMatcher.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cctype>

#include "support/BoardFixture.h"

namespace match {
namespace {

// The lambda takes an unsigned char because std::tolower is undefined for negative values other
// than EOF.
std::string lower(std::string text) {
  std::transform(text.begin(), text.end(), text.begin(),
                 [](unsigned char sign) { return std::tolower(sign); });
  return text;
}

// Capitals are the pieces that belong to a match.
struct Group {
  const char* what;
  // The names in the order in which the matches are found, each with a space after it; empty when
  // nothing may match.
  const char* types;
  const char* picture;
  // Set to false, it switches squares off. The block of six is then still one match of all six
  // pieces, but counts as match_3 instead of match_b.
  bool butterflies = true;
};

const Group GROUPS[] = {
    {"a row", "match_3 ", "g R R R b"},
    {"two beside two", "", "r r g r r"},
    {"round a corner", "", "r r g\nb r p\ng b r"},
    {"a column of four", "match_4_column ", "R g\nR b\nR g\nR b"},
    {"five", "match_5 ", "R R R R R"},
    {"a square", "match_b ", "g R R\nb R R\ng b p"},
    {"squares are off", "", "g r r\nb r r\ng b p", false},
    {"a block", "match_b ", "R R R\nR R R"},
    {"a block without squares", "match_3 ", "R R R\nR R R", false},
    {"an L", "match_L ", "R g b\nR b g\nR R R"},
    {"a long L", "match_L ", "R g b p\nR b g y\nR R R R"},
    {"a T", "match_T ", "R R R\ng R b\nb R g"},
    {"a plus", "match_T ", "g R b\nR R R\nb R g"},
    {"five beat the T", "match_5 ", "g R b g b\nb R g b g\nR R R R R"},
    {"a row of four leaves the square under it", "match_4_row ", "R R R R\nr r g b"},
    {"two rows and what links them", "match_3 ", "R R R g b g\nb g r r g b\ng b g R R R"},
    {"two colours, the lower one first", "match_4_row match_3 ", "y G G G b\nb p y b p\nR R R R y"},
};

TEST(Matcher, Groups) {
  for (Group group : GROUPS) {
    SCOPED_TRACE(group.what);
    std::string picture = BoardFixture::tidy(group.picture);
    // The board sees small letters alone; the capitals are the expectation and must be found
    // again.
    BoardFixture game(lower(picture));
    game.config.ENABLE_BUTTERFLY = group.butterflies;
    const auto matches = BoardMatcher(*game.board).getAllMatchesOnBoard();
    EXPECT_EQ(BoardMatcher(*game.board).hasMatchesOnBoard(), !matches.empty());

    std::string types, found = lower(picture);
    const auto stride = static_cast<size_t>(2 * game.board->width());
    for (const rt::Ref<MatchCombo>& match : matches) {
      types += std::string(toText(match->type)) + ' ';
      for (const rt::Ref<GameObject>& piece : match->matches) {
        const auto row = static_cast<size_t>(game.board->height() - 1 - piece->yGrid());
        char& sign = found[row * stride + 2 * static_cast<size_t>(piece->xGrid())];
        sign = static_cast<char>(std::toupper(sign));
      }
    }
    EXPECT_EQ(types, group.types);
    EXPECT_EQ(found, picture);
  }
}

// `moved` is the piece that moved last, or none.
TEST(Matcher, WhatAMatchLeaves) {
  // Four in a row leave a column breaker where the moved piece stood, at x 2 in the second case.
  // If none was moved it appears at the left end, as the third case shows.
  const struct {
    const char* before;
    int movedX, movedY;
    const char* after;
  } CASES[] = {
      {"r r r g", 1, 0, ". . . g"},
      {"r r r r", 2, 0, ". . r| ."},
      {"r r r r", -1, -1, "r| . . ."},
      {"r g\nr b\nr g\nr b", 0, 1, ". g\n. b\nr- g\n. b"},
      {"g g r g g\nr r g r r", 2, 0, "g g r g g\nr r g r r"},
      {"r r r r r", 4, 0, ". . . . r@"},
      {"r g b\nr b g\nr r r", 0, 0, ". g b\n. b g\nr* . ."},
      {"r r r\ng r b\nb r g", 1, 0, ". . .\ng . b\nb rx g"},
      {"g r r\nb r r", 2, 1, "g . rf\nb . ."},
  };
  for (const auto& test : CASES) {
    BoardFixture game(test.before);
    // A high stamp makes this piece the latest one. The case with -1 sets none, and -1 must not
    // reach at().
    if (test.movedX >= 0) game.at(test.movedX, test.movedY)->lastMove = 100;
    game.board->reduce();
    EXPECT_EQ(game.text(), BoardFixture::tidy(test.after)) << test.before;
  }
}

// The first of the pair stands at the left of the middle.
TEST(Matcher, WhatTwoSpecialsDo) {
  // The breaks spread from the first of the pair, not from between the two. With two bombs the
  // first is at x 5, and the middle line is cleared from x 2 to 8, three cells to either side.
  const struct {
    const char* what;
    const char* before;
    const char* after;
  } CASES[] = {
      {"a rainbow and a plain piece: all of its colour", R"(
        g b p b g
        b p r@ g p
        p g b p b)",
       R"(
        . b p b .
        b p . . p
        p . b p b)"},
      {"two rainbows: everything", "g b r@ g@ p b", ". . . . . ."},
      {"two line breakers: a cross", R"(
        g b p b g
        b p r- g- p
        p g b p b)",
       R"(
        g b . b g
        . . . . .
        p g . p b)"},
      {"line breaker and bomb: a broad cross", R"(
        b g b p b g b
        p b g b p b p
        g p b r- g* p g
        b g p b g b b
        p b g p b g p)",
       R"(
        b g . . . g b
        . . . . . . .
        . . . . . . .
        . . . . . . .
        p b . . . g p)"},
      {"X and line breaker: eight ways", R"(
        b g b p b
        p b g b p
        g p rx g| p
        b g p b g
        p b g p b)",
       R"(
        . g . p .
        p . . . p
        . . . . .
        b . . . g
        . b . p .)"},
      {"two bombs", R"(
        b g b p b g b p b g b
        p b g b p r* g* p g b p
        g p b g b p b g p p g)",
       R"(
        b g b . . . . . b g b
        p b . . . . . . . b p
        g p b . . . . . p p g)"},
      {"a rainbow and a line breaker make line breakers", "g b r@ g- p g", "g- b . g- p g-"},
      {"a special and a plain piece do nothing", "g b r- g p b", "g b r- g p b"},
  };
  for (const auto& test : CASES) {
    BoardFixture game(test.before);
    // For an even width this is the cell left of the middle: width 6 gives x 2, and the partner is
    // at x 3. The drawings must put their pair there.
    const int y = game.board->height() / 2, x = (game.board->width() - 1) / 2;
    // The two are named as the chosen pair but not exchanged; reduce() finds them through these
    // fields.
    game.board->selectedObject1 = game.at(x, y);
    game.board->selectedObject2 = game.at(x + 1, y);
    game.board->reduce();
    std::string text = game.text();
    // Which way a line breaker points is drawn.
    std::replace(text.begin(), text.end(), '|', '-');
    // For the same reason the expected drawings write line breakers with - alone. Those that a
    // rainbow makes are still standing here, as a single reduce() creates them without setting
    // them off.
    EXPECT_EQ(text, BoardFixture::tidy(test.after)) << test.what;
  }
}

}  // namespace
}  // namespace match
