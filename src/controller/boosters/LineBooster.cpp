/*
 * Runs a line booster from tap to end: find the first piece, show the effect, break the line, then
 * complete when the board's animations are done.
 */
#include "controller/boosters/LineBooster.h"

#include "app/NotificationType.h"

namespace match {

void LineBooster::choose(GameObject& tapped, GameObject& cell) {
  const bool isTaken =
      tapped.breakable() || isAmong(tapped.type(), SPECIAL) || isAmong(tapped.type(), TAPPABLE);
  const rt::Ref<GameObject> first = isTaken ? firstOf(cell) : nullptr;
  // Without a first piece the tap has no effect and the booster stays in hand.
  if (!first) return;
  accept(*first);
  _services.bus.dispatchEventWith(NotificationType::BOOSTER_ANIMATION_START);
  later(show(*first), [this, first] { work(*first); });
}

void LineBooster::work(GameObject& first) {
  if (!isAmong(first.type(), TAPPABLE)) {
    if (first.chargeable()) {
      first.charge(0, true);
    } else {
      first.mark(FROM_BOOSTER);
      first.explode();
    }
  }
  // Listens before the line breaks, so an end during the break is heard.
  _board.events.on<&LineBooster::finish>(BoardEventType::ANIMATION_COMPLETE, *this);
  breakLine(first);
  if (_board.presenter().isComplete()) finish();
}

void LineBooster::finish() {
  // Later animations must not finish the booster again.
  _board.events.off<&LineBooster::finish>(BoardEventType::ANIMATION_COMPLETE, *this);
  _services.bus.dispatchEventWith(NotificationType::BOOSTER_ANIMATION_COMPLETE);
  complete();
}

}  // namespace match
