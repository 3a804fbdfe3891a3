#include "model/pieces/FieldObject.h"

namespace match {

// Eight brownies on a plate, of which each hit takes one.
class BrowniePlateObject : public FieldObject {
 public:
  BrowniePlateObject(AbstractBoard& board, GameObjectType type) : FieldObject(board, type, 8) {
    explodeSound = "sound_brownie_break";
  }

 protected:
  void onHit() override { board().presenter().playSound("sound_brownie_crack"); }
};

BOARD_PIECE(BrowniePlateObject)

}  // namespace match
