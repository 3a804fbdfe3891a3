#include "app/NotificationType.h"
#include "logic/ObjectBreakerUtil.h"
#include "model/Board.h"

namespace match {

// The small X: breaks the four pieces at its corners. Those that a costume brings go off by themselves once
// all gifts have been placed.
class GenericXBreakerObject : public GameObject {
 public:
  GenericXBreakerObject(AbstractBoard& board, GameObjectType type)
      : GameObject(board, type, BreakType::SMALL_X) {}

  void onMade(const ObjectRecord&) override {
    if (!board().isGameBoard()) return;
    static_cast<Board&>(board()).bus().on<&GenericXBreakerObject::onGiftsPlaced>(
        NotificationType::DISPATCH_MISSTERYPOMO_EXPLODE, *this);
  }

 protected:
  void breakPattern() override { ObjectBreakerUtil::breakXSmall(*this); }

 private:
  void onGiftsPlaced() {
    static_cast<Board&>(board()).bus().off<&GenericXBreakerObject::onGiftsPlaced>(
        NotificationType::DISPATCH_MISSTERYPOMO_EXPLODE, *this);
    explode(1);
  }
};

BOARD_PIECE(GenericXBreakerObject)

}  // namespace match
