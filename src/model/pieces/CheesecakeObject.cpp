/*
 * Breaks a line in the direction kept as text in the object's data, and turns that direction
 * clockwise after a valid move. The data is the one place where the direction lives: onMade
 * settles it, onMoveDone rewrites it and breakPattern reads it.
 */
#include "logic/ObjectBreakerUtil.h"

namespace match {

// Breaks the line that its arrow points along. The arrow turns on with each move.
class CheesecakeObject : public GameObject {
 public:
  CheesecakeObject(AbstractBoard& board, GameObjectType type)
      : GameObject(board, type, BreakType::CHEESECAKE) {}

  void onMade(const ObjectRecord& record) override {
    if (record.data.isAbsent()) setData(record.stored["direction"]);
    // Level makers leave it to chance.
    if (!board().isGameBoard()) return;
    constexpr Direction WAYS[] = {Direction::N, Direction::NE, Direction::E, Direction::SE,
                                  Direction::S, Direction::SW, Direction::W, Direction::NW};
    Direction way = direction(data().text());
    // Drawn once and written back below, so later turns start from a fixed direction. A text that
    // names no direction ends up as S.
    if (data() == "Random") way = WAYS[board().random().select(std::size(WAYS))];
    setData(toText(way == Direction::NONE ? Direction::S : way));
    board().events.on<&CheesecakeObject::onMoveDone>(BoardEventType::VALID_MOVE_COMPLETE, *this);
  }

 protected:
  void breakPattern() override {
    ObjectBreakerUtil::breakFromObjectInDirection(*this, direction(data().text()));
  }

 private:
  void onMoveDone() {
    setData(toText(getNextClockwiseDirection(direction(data().text()))));
    board().presenter().changed(*this);
  }
};

BOARD_PIECE(CheesecakeObject)

}  // namespace match
