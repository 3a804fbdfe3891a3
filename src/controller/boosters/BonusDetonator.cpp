/*
 * Checks that there is something to set off, plays the effect, then breaks the specials by the
 * board's time.
 */
#include "app/NotificationType.h"
#include "controller/boosters/AbstractBooster.h"
#include "logic/ObjectBreakerUtil.h"
#include "view/effect/BonusDetonatorEffect.h"

namespace match {

// Sets off every special on the board.
class BonusDetonator : public AbstractBooster {
 public:
  using AbstractBooster::AbstractBooster;

  void execute() override {
    if (!_board.interactable() || !ObjectBreakerUtil::canBreakAllBonuses(_board)) return cancel();
    // Set before the event goes out, so that its listeners already find the booster at work.
    activated = true;
    _services.bus.dispatchEventWith(NotificationType::BOOSTER_START);
    _board.send(BoardEventType::BONUS_DETONATE);
    // The board darkens and the bar closes first.
    constexpr double BEFORE_THE_BELL = 0.8;
    later(BEFORE_THE_BELL, [this] { BonusDetonatorEffect::start(_services); });
    later(BEFORE_THE_BELL + BonusDetonatorEffect::LENGTH, [this] {
      _services.bus.dispatchEventWith(NotificationType::BONUS_DETONATOR_ANIMATION_COMPLETE);
      // The board is judged again after the wait: if nothing broke, the booster is cancelled and
      // costs nothing.
      ObjectBreakerUtil::breakAllBonuses(_board) ? complete() : cancel();
    });
  }
};

BOARD_BOOSTER(BonusDetonator)

}  // namespace match
