#include "model/GameObject.h"

namespace match {

// Falls and can be swapped, but only specials and boosters break it.
class StoneObject : public GameObject {
 public:
  StoneObject(AbstractBoard& board, GameObjectType type) : GameObject(board, type) {
    explodeSound = "sound_mint_break";
  }
};

BOARD_PIECE(StoneObject)

}  // namespace match
