/*
 * Asks for extra moves over the bus and completes within the same call, with no condition that
 * could cancel it.
 */
#include "app/NotificationType.h"
#include "controller/boosters/AbstractBooster.h"

namespace match {

class PlusExtraMovesBooster : public AbstractBooster {
 public:
  using AbstractBooster::AbstractBooster;

  // On a busy board too.
  void execute() override {
    _services.bus.dispatchEventWith(NotificationType::PLUS_EXTRA_MOVES);
    complete();
  }
};

BOARD_BOOSTER(PlusExtraMovesBooster)

}  // namespace match
