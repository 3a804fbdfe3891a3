/*
 * Supplies the three column steps that LineBooster calls in turn: finding the first piece, showing
 * the bag and breaking the rest.
 */
#include "controller/boosters/LineBooster.h"
#include "logic/ObjectBreakerUtil.h"
#include "model/GameObjectUtil.h"
#include "view/effect/FrostingEffect.h"

namespace match {

// A pastry bag sweeps up a column.
class ColumnBreakerBooster : public LineBooster {
 public:
  using LineBooster::LineBooster;

 protected:
  GameObject* firstOf(const GameObject& cell) const override {
    return GameObjectUtil::getLastBreakableElementColumn(cell);
  }
  double show(GameObject& first) override {
    constexpr double ARRIVAL = 1;
    // A piece without a sprite gets no effect, but the break still comes after the same second.
    if (const rt::Ref<GameSprite> sprite = GameSprite::of(&first)) FrostingEffect::start(_services, *sprite);
    return ARRIVAL;
  }
  void breakLine(GameObject& first) override { ObjectBreakerUtil::breakColumn(first, 1, 0.05, true); }
};

BOARD_BOOSTER(ColumnBreakerBooster)

}  // namespace match
