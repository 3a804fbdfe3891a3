/*
 * Sends the request for more time over the bus and completes at once, within execute().
 */
#include "app/NotificationType.h"
#include "assets/Sounds.h"
#include "controller/boosters/AbstractBooster.h"
#include "model/GameObjectUtil.h"

namespace match {

// More time for all candles and cookie boxes.
class PlusExtraCandleMovesBooster : public AbstractBooster {
 public:
  using AbstractBooster::AbstractBooster;

  void execute() override {
    const bool hasWork = GameObjectUtil::hasObject(GameObjectType::CANDLE, _board) ||
                         GameObjectUtil::hasObject(GameObjectType::COOKIE_BOX, _board);
    // Checked before the sound and the event, so a busy board or one with neither candle nor
    // cookie box changes nothing and costs the player nothing.
    if (!_board.interactable() || !hasWork) return cancel();
    Sounds::playSound(Sounds::SOUND_EXPLODE_TIMER);
    _services.bus.dispatchEventWith(NotificationType::PLUS_EXTRA_CANDLE_MOVES);
    complete();
  }
};

BOARD_BOOSTER(PlusExtraCandleMovesBooster)

}  // namespace match
