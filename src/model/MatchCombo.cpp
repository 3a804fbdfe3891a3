/*
 * Translates match types to their text names and back. Both directions read one table whose
 * positions are the numbers of the enum, so the two must be changed together.
 */
#include "model/MatchCombo.h"

#include <iterator>

#include "model/GameObject.h"

namespace match {
namespace {

// Each name must stand at the number of its type. Spellings count exactly as written here, since
// `matchType` compares whole strings.
constexpr std::string_view NAMES[] = {"",
                                      "match_5",
                                      "match_T",
                                      "match_L",
                                      "match_4_row",
                                      "match_4_column",
                                      "match_b",
                                      "match_3",
                                      "match_rainbow",
                                      "ranibow_plus_five_seconds",
                                      "match_rainbow_rainbow",
                                      "match_rainbow_linebreaker",
                                      "match_rainbow_butterfly",
                                      "match_doublefly",
                                      "match_xfly",
                                      "match_rowfly",
                                      "match_colfly",
                                      "match_bombfly",
                                      "match_rainbow_bomb",
                                      "match_rainbow_x",
                                      "match_linebreaker_linebreaker",
                                      "match_linebreaker_bomb",
                                      "match_linebreaker_x",
                                      "match_bomb_bomb",
                                      "match_bomb_x",
                                      "match_x_x"};
// Catches a missing or surplus name when compiling, but not two names that have changed places.
static_assert(std::size(NAMES) == static_cast<size_t>(MatchType::COUNT));

}  // namespace

// Reads the table without a range check, so COUNT itself must not be passed.
std::string_view toText(MatchType type) {
  return NAMES[static_cast<int>(type)];
}

// Searches from entry 1, and text that matches no entry gives NONE instead of an error.
MatchType matchType(std::string_view text) {
  for (size_t i = 1; i < std::size(NAMES); ++i) {
    if (NAMES[i] == text) return static_cast<MatchType>(i);
  }
  return MatchType::NONE;
}

MatchCombo::MatchCombo() = default;
MatchCombo::~MatchCombo() = default;

}  // namespace match
