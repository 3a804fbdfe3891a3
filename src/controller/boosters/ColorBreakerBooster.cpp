/*
 * Takes the colour of the tapped piece, shows the effect, then breaks that colour and completes. A
 * tap that doesn't fit returns early and leaves the booster in hand.
 */
#include "controller/boosters/TapBooster.h"
#include "logic/ObjectBreakerUtil.h"
#include "view/effect/SameColorBreakEffect.h"

namespace match {

// Breaks all pieces of one colour.
class ColorBreakerBooster : public TapBooster {
 public:
  using TapBooster::TapBooster;

 protected:
  void choose(GameObject& tapped, GameObject&) override {
    const rt::Ref<GameObject> target =
        tapped.type() == GameObjectType::DISPLAY_CASE ? pieceIn(tapped) : &tapped;
    if (!target || !target->matchable() || !isExistCertainColor(target->color())) return;
    // Only a piece tapped directly must be breakable; one found inside a display case isn't asked.
    if (target == &tapped && !target->breakable()) return;
    accept(*target);
    SameColorBreakEffect::start(_services, *target);
    // The captured reference keeps the piece alive until the effect is over.
    later(SameColorBreakEffect::LENGTH, [this, target] {
      target->morphType = BreakType::RAINBOW;
      ObjectBreakerUtil::breakTheSameColor(*target, true);
      complete();
    });
  }
};

BOARD_BOOSTER(ColorBreakerBooster)

}  // namespace match
