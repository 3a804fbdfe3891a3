#include "model/GameObject.h"

namespace match {

// Goes by any match beside it. A line that breaks it ends there.
class TaffyObject : public GameObject {
 public:
  TaffyObject(AbstractBoard& board, GameObjectType type) : GameObject(board, type) {
    explodeSound = "sound_taffy";
  }
  void onMatchBeside(GameObject& matched) override { explodeBeside(matched); }
};

BOARD_PIECE(TaffyObject)

}  // namespace match
