#include "model/GameObject.h"

namespace match {
namespace {

constexpr MatchColor opposite(MatchColor color) {
  switch (color) {
    case MatchColor::RED:
      return MatchColor::PURPLE;
    case MatchColor::PURPLE:
      return MatchColor::RED;
    case MatchColor::ORANGE:
      return MatchColor::GREEN;
    case MatchColor::GREEN:
      return MatchColor::ORANGE;
    case MatchColor::YELLOW:
      return MatchColor::BLUE;
    case MatchColor::BLUE:
      return MatchColor::YELLOW;
    default:
      return color;
  }
}

}  // namespace

// After each move it dyes the piece on it: red and purple, orange and green, yellow and blue change over.
class ColorChangerObject : public GameObject {
 public:
  using GameObject::GameObject;

  void onMade(const ObjectRecord&) override {
    board().events.on<&ColorChangerObject::onMoveDone>(BoardEventType::VALID_MOVE_COMPLETE_LOWER_PRIORITY,
                                                       *this);
  }

 private:
  void onMoveDone() {
    GameObject* piece = board().getObject(xGrid(), yGrid());
    if (!piece || !piece->matchable()) return;
    piece->setColor(opposite(piece->color()));
    board().presenter().play(*piece, AnimationType::CHANGE_COLOR);
  }
};

BOARD_PIECE(ColorChangerObject)

}  // namespace match
