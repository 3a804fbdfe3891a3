/*
 * Breaks a single piece that the player taps. A tap that yields no target is ignored and the
 * booster goes on waiting; otherwise the target is accepted and two timers run, one for the hit
 * and one for the end of the booster.
 */
#include "controller/boosters/TapBooster.h"
#include "model/LevelScreen.h"
#include "model/pieces/DiagonalColorSplasherObject.h"
#include "view/effect/SingleBlockBreakEffect.h"

namespace match {
namespace {

// They go off by themselves, or with a tap: a hit would be lost.
bool isPrimed(const GameObject& object) {
  const auto* flask = dynamic_cast<const DiagonalColorSplasherObject*>(&object);
  return object.tapable() || (flask && flask->willSplash());
}

}  // namespace

// A spoon that hits one piece.
class SingleBlockBreakerBooster : public TapBooster {
 public:
  using TapBooster::TapBooster;

 protected:
  void choose(GameObject& tapped, GameObject& cell) override {
    const rt::Ref<GameObject> target = targetOf(tapped, cell);
    if (!target) return;
    accept(*target);
    SingleBlockBreakEffect::start(_services, *target, home());
    // The lambda holds its own reference, so the target still exists when the hit comes.
    later(SingleBlockBreakEffect::HIT, [target] {
      target->mark(FROM_BOOSTER);
      target->explode();
    });
    later(SingleBlockBreakEffect::LENGTH, [this] { complete(); });
  }

 private:
  GameObject* targetOf(GameObject& tapped, GameObject& cell) const {
    // Null means that the tap is ignored. What can't be broken itself may still hold a piece,
    // which then becomes the target.
    if (tapped.breakable()) return isPrimed(tapped) ? nullptr : &cell;
    const bool holdsOne = tapped.type() == GameObjectType::DISPLAY_CASE || isAmong(tapped.type(), SPECIAL);
    return holdsOne ? pieceIn(tapped) : nullptr;
  }
  std::optional<rt::Point> home() const {
    return _board.gms ? _board.gms->getBoosterLocation(type) : std::nullopt;
  }
};

BOARD_BOOSTER(SingleBlockBreakerBooster)

}  // namespace match
