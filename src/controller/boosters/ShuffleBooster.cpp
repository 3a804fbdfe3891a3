#include "app/NotificationType.h"
#include "controller/boosters/AbstractBooster.h"
#include "logic/BoardMoveMaker.h"

namespace match {

class ShuffleBooster : public AbstractBooster {
 public:
  using AbstractBooster::AbstractBooster;

  // Where no other order is found the board stays as it is. It has a move left, or it would be at work.
  void execute() override {
    if (!_board.interactable() || !_board.moveMaker().shuffle(true)) return cancel();
    activated = true;
    _services.bus.dispatchEventWith(NotificationType::BOOSTER_START);
    _services.bus.on<&ShuffleBooster::complete>(NotificationType::SHUFFLE_ANIMATION_COMPLETE, *this);
    _board.shuffling = true;
    _board.send(BoardEventType::SHUFFLING);
    _board.send(BoardEventType::SHUFFLE_COMPLETE);
  }
};

BOARD_BOOSTER(ShuffleBooster)

}  // namespace match
