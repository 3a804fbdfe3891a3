#include "model/Board.h"
#include "model/pieces/CuttingboardObject.h"

namespace match {

// Walls of a colour. A side falls with a match of that colour before it, all of them with one in their cell.
class ColorWallObject : public CuttingboardObject {
 public:
  using CuttingboardObject::CuttingboardObject;

  void onMade(const ObjectRecord& record) override {
    setColor(record.color);
    if (isMatchColor(record.color) || !board().isGameBoard()) return;
    const auto& game = static_cast<const Board&>(board());
    const bool isLevels = record.color == MatchColor::RANDOM && isMatchColor(game.randomColor);
    setColor(isLevels ? game.randomColor : selectColor(game.getFinalColorSet(), game.random()));
  }

  void onMatchBeside(GameObject& matched) override {
    if (matched.color() != color()) return;
    const Direction open = directionTo(matched);
    if (open != Direction::NONE && !closes(open)) return;
    rt::Value left = rt::Value::list();
    for (const rt::Value& side : data().items()) {
      if (open != Direction::NONE && getCardinal(direction(side.text())) != open) left.push(side);
    }
    setData(left);
    board().presenter().changed(*this);
    if (left.size() == 0) explodeBeside(matched);
  }
};

BOARD_PIECE(ColorWallObject)

}  // namespace match
