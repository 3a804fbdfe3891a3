#include <algorithm>

#include "logic/ThrownPieces.h"

namespace match {
namespace {

using Type = GameObjectType;

// What a match makes, the pebble makes as well.
Type specialOf(const GameObject& matched) {
  constexpr std::pair<MatchType, Type> SPECIALS[] = {
      {MatchType::MATCH_4_COLUMN, Type::ROW_BREAKER}, {MatchType::MATCH_4_ROW, Type::COLUMN_BREAKER},
      {MatchType::MATCH_B, Type::CANDY_BUTTERFLY},    {MatchType::MATCH_5, Type::RAINBOW},
      {MatchType::MATCH_L, Type::BOMB_BREAKER},       {MatchType::MATCH_T, Type::X_BREAKER}};
  if (matched.type() == Type::MATCH_EXPLODER) return Type::MATCH_EXPLODER;
  for (auto [match, special] : SPECIALS) {
    if (match == matched.matchType) return special;
  }
  return Type::MATCH_OBJECT;
}

}  // namespace

// A bumper that never breaks. A match beside it makes it throw pieces onto the board, of the colour and kind
// that the match would have made.
class PebbleObject : public GameObject {
 public:
  using GameObject::GameObject;

  // Lit up, or not.
  std::string_view id() const override { return _isLit ? "1" : "0"; }

  void onMatchBeside(GameObject& matched) override {
    if (matched.matchType == MatchType::NONE || has(EXPLODED)) return;
    _thrown = specialOf(matched);
    explodeBeside(matched);
  }

 protected:
  void doExplode() override {
    if (!has(ADJACENT_MATCH)) return board().presenter().wiggle(*this);
    board().presenter().playSound("candy_bumper_spawn");
    light(true);
    constexpr double TO_SHAKE = 0.5;
    board().presenter().play(
        *this, AnimationType::HIGHLIGHT_WIGGLE, nullptr,
        [pebble = rt::Ref<PebbleObject>(this)] { pebble->light(false); }, TO_SHAKE);
    const int least = std::max(data()["min"].integer(), 0);
    const int count = board().random().nextMinMax(least, std::max(data()["max"].integer(), least + 1));
    ObjectRecord record;
    record.type = _thrown;
    record.color = explodeColorInfo;
    for (const rt::Ref<GameObject>& target : ThrownPieces::pickTargets(*this, count, explodeColorInfo))
      ThrownPieces::throwOnto(*this, target, record);
  }

 private:
  void light(bool isLit) {
    _isLit = isLit;
    if (!isDisposed()) board().presenter().changed(*this);
  }

  Type _thrown = Type::MATCH_OBJECT;
  bool _isLit = false;
};

BOARD_PIECE(PebbleObject)

}  // namespace match
