#include "model/MatchManager.h"
#include "runtime/core/Numbers.h"

namespace match {

// Gives moves when it breaks or turns into something else, but not when milk covers it.
// Its data say how many.
class PlusMovesObject : public GameObject {
 public:
  PlusMovesObject(AbstractBoard& board, GameObjectType type) : GameObject(board, type) {
    explodeSound = "sound_plus_moves";
  }

  void setData(const rt::Value& data) override {
    GameObject::setData(data);
    const int moves = rt::toInt(rt::toNumber(data));
    if (moves > 0) _movesAdded = moves;
  }
  void beforeMorph(GameObject& newObject) override {
    if (newObject.type() != GameObjectType::MILK) addMoves();
  }

 protected:
  void doBaseExplode() override {
    addMoves();
    GameObject::doBaseExplode();
  }

 private:
  void addMoves() {
    if (std::exchange(_given, true) || !board().isGameBoard()) return;
    board().matchManager()->plusMoves(_movesAdded, this);
  }

  int _movesAdded = 2;
  bool _given = false;
};

BOARD_PIECE(PlusMovesObject)

}  // namespace match
