#include <algorithm>

#include "logic/ObjectBreakerUtil.h"
#include "model/GameObjectFactory.h"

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
    board().presenter().play(*this, AnimationType::HIGHLIGHT_WIGGLE, nullptr,
                             [pebble = rt::Ref<PebbleObject>(this)] { pebble->light(false); });
    const int least = std::max(data()["min"].integer(), 0);
    const int count = board().random().nextMinMax(least, std::max(data()["max"].integer(), least + 1));
    for (const rt::Ref<GameObject>& target : ObjectBreakerUtil::customGetRandomOnNextReduce(
             board(), this, count, {.avoidedColor = explodeColorInfo}))
      throwOnto(target);
  }

 private:
  void light(bool isLit) {
    _isLit = isLit;
    if (!isDisposed()) board().presenter().changed(*this);
  }

  void throwOnto(const rt::Ref<GameObject>& target) {
    ObjectRecord record;
    record.type = _thrown;
    record.xGrid = xGrid();
    record.yGrid = yGrid();
    record.color = explodeColorInfo;
    const rt::Ref<GameObject> piece = GameObjectFactory::createModel(record, board());
    target->mark(REPLACED);
    board().presenter().added(*piece);
    board().presenter().play(*piece, AnimationType::SPAWN, target.get(),
                             [piece, target] { land(piece, *target); });
  }

  // What it was to replace may have been broken meanwhile, and its cell taken by another.
  static void land(const rt::Ref<GameObject>& piece, GameObject& target) {
    AbstractBoard& board = piece->board();
    const GameObject* standing = board.getObject(target.xGrid(), target.yGrid());
    if (standing && standing != &target) return piece->dispose();
    piece->setCell(target.xGrid(), target.yGrid());
    board.addObjects({piece});
  }

  Type _thrown = Type::MATCH_OBJECT;
  bool _isLit = false;
};

BOARD_PIECE(PebbleObject)

}  // namespace match
