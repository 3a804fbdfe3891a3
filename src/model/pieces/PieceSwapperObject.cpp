/*
 * Swaps the pieces standing on two tiles that share a number, once a move is done. Both tiles hear
 * the same event, so the first to act marks its partner with the current turn step, and the
 * partner then does nothing when its own call comes. Without that mark the second call would swap
 * the pieces back.
 */
#include "model/GameObject.h"
#include "runtime/core/Numbers.h"

namespace match {

// One of two tiles of a number, which exchange the pieces on them after each move.
class PieceSwapperObject : public GameObject {
 public:
  using GameObject::GameObject;

  void onMade(const ObjectRecord&) override {
    // The number in the data is the pair's key: findPartner() compares it as text.
    _id = std::to_string(rt::toInt(rt::toNumber(data())));
    board().events.on<&PieceSwapperObject::onMoveDone>(BoardEventType::VALID_MOVE_COMPLETE_LOWER_PRIORITY,
                                                       *this);
  }
  std::string_view id() const override { return _id; }
  rt::Ref<GameObject> clone() const override {
    rt::Ref<GameObject> copy = GameObject::clone();
    static_cast<PieceSwapperObject&>(*copy)._id = _id;
    return copy;
  }

 private:
  // Whoever hears of the move first acts for both, even if nothing comes of it.
  void onMoveDone() {
    if (hasServed()) return;
    PieceSwapperObject* partner = findPartner();
    if (!partner) return;
    // Marked before the pieces are looked at, so an empty cell or a piece that can't move ends the
    // matter for both tiles.
    partner->_servedStep = board().turnStep();
    GameObject* mine = board().getObject(xGrid(), yGrid());
    GameObject* other = board().getObject(partner->xGrid(), partner->yGrid());
    if (!mine || !other || !mine->movable() || !other->movable()) return;
    board().exchange(*mine, *other);
    for (GameObject* piece : {mine, other}) board().presenter().play(*piece, AnimationType::TELEPORT);
  }

  // Searches the tile's own layer and passes over tiles that were served in this step. Null if no
  // other tile of the number is left.
  PieceSwapperObject* findPartner() const {
    for (const rt::Ref<GameObject>& object : board().layer(layer())) {
      if (!object || object == this || object->type() != type()) continue;
      auto& other = static_cast<PieceSwapperObject&>(*object);
      if (other._id == _id && !other.hasServed()) return &other;
    }
    return nullptr;
  }
  bool hasServed() const { return _servedStep == board().turnStep(); }

  std::string _id = "0";
  // The turn step in which a partner last acted for this tile; -1 until that happens.
  int32_t _servedStep = -1;
};

BOARD_PIECE(PieceSwapperObject)

}  // namespace match
