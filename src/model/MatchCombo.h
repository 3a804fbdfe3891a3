#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "runtime/core/Object.h"

namespace match {

class GameObject;

// Lines and squares first, then the swaps of two specials, each strongest first: the smaller one wins.
enum class MatchType : uint8_t {
  NONE,
  MATCH_5,
  MATCH_T,
  MATCH_L,
  MATCH_4_ROW,
  MATCH_4_COLUMN,
  MATCH_B,
  MATCH_3,
  MATCH_RAINBOW,
  MATCH_RAINBOW_PLUS_FIVE_SECONDS,
  MATCH_RAINBOW_RAINBOW,
  MATCH_RAINBOW_LINEBREAKER,
  MATCH_RAINBOW_BUTTERFLY,
  MATCH_DOUBLEFLY,
  MATCH_XFLY,
  MATCH_ROWFLY,
  MATCH_COLFLY,
  MATCH_BOMBFLY,
  MATCH_RAINBOW_BOMB,
  MATCH_RAINBOW_X,
  MATCH_LINEBREAKER_LINEBREAKER,
  MATCH_LINEBREAKER_BOMB,
  MATCH_LINEBREAKER_X,
  MATCH_BOMB_BOMB,
  MATCH_BOMB_X,
  MATCH_X_X,
  COUNT
};

constexpr bool isCombination(MatchType type) {
  return type >= MatchType::MATCH_RAINBOW && type < MatchType::COUNT;
}
// The keys of the score tables. One of them is spelt oddly, and the tables with it.
std::string_view toText(MatchType type);
MatchType matchType(std::string_view text);

// One match on the board: a group of pieces of one colour that break together, or two specials that were
// swapped. The special that it earns is made at the match piece and keeps the match, so that it can be seen
// gathering.
class MatchCombo : public rt::Object {
 public:
  MatchType type = MatchType::NONE;
  std::vector<rt::Ref<GameObject>> matches;
  rt::Ref<GameObject> matchPiece;
  // The cell that a trial move was judged for; 0, 0 otherwise.
  int matchPieceTargetX = 0;
  int matchPieceTargetY = 0;

  MatchCombo();
  ~MatchCombo() override;
  bool isCombination() const { return match::isCombination(type); }
};

}  // namespace match
