/*
 * Ties a booster to the bus, the board's time and its manager, which ends it as soon as it
 * reports.
 */
#include "controller/boosters/AbstractBooster.h"

#include "app/NotificationType.h"

namespace match {

void AbstractBooster::onCreated() {
  rt::EventDispatcher::onCreated();
  _services.bus.on<&AbstractBooster::forceComplete>(NotificationType::COMPLETE_BOOSTERS, *this);
}

void AbstractBooster::later(double seconds, std::function<void()> call) {
  _board.presenter().delayedCall(seconds, *this, std::move(call));
}

// Whoever hears it ends the booster.
void AbstractBooster::tell(std::string_view how) {
  // The manager lets go of the booster while the event is still being sent; this reference keeps
  // it alive until then.
  const rt::Ref<AbstractBooster> keep(this);
  dispatchEventWith(how);
}

}  // namespace match
