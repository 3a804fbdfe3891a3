#include "model/GameObject.h"

namespace match {

// Shows a gift of time as it goes. No level runs against the clock, so that is all it does.
class PlusFiveSecondObject : public GameObject {
 public:
  PlusFiveSecondObject(AbstractBoard& board, GameObjectType type) : GameObject(board, type) {
    explodeSound = "sound_explode_timer";
  }

 protected:
  void breakPattern() override {
    // The piece is gone by then, so the board keeps the call.
    board().presenter().delayedCall(0.4, board(), [piece = rt::Ref<GameObject>(this)] {
      piece->board().events.send({.type = BoardEventType::FORCE_SHOW_OBJECT_SCORE,
                                  .object = piece.get(),
                                  .number = 40,
                                  .text = "+5\nsec"});
    });
  }
};

BOARD_PIECE(PlusFiveSecondObject)

}  // namespace match
