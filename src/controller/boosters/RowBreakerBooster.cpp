/*
 * Supplies LineBooster with what a row needs: the element that the break starts from, the effect
 * to show, and the break itself.
 */
#include "config/TextManager.h"
#include "controller/boosters/LineBooster.h"
#include "logic/ObjectBreakerUtil.h"
#include "model/GameObjectUtil.h"
#include "view/effect/RollerEffect.h"

namespace match {

// A rolling pin goes over a row, from the left.
class RowBreakerBooster : public LineBooster {
 public:
  using LineBooster::LineBooster;

 protected:
  GameObject* firstOf(const GameObject& cell) const override {
    return GameObjectUtil::getFirstBreakableElementRow(cell);
  }
  double show(GameObject& first) override {
    const double ARRIVAL = TextManager::isWeb ? 0.8 : 0.5;
    // Without a sprite only the effect is left out. The delay returned is the same, 0.8 on the web
    // and 0.5 elsewhere.
    if (const rt::Ref<GameSprite> sprite = GameSprite::of(&first)) RollerEffect::start(_services, *sprite);
    return ARRIVAL;
  }
  void breakLine(GameObject& first) override { ObjectBreakerUtil::breakRow(first, 1, 0.08, true); }
};

BOARD_BOOSTER(RowBreakerBooster)

}  // namespace match
