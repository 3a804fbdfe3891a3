#include "logic/ObjectBreakerUtil.h"
#include "model/Board.h"
#include "model/pieces/ColorFilledObject.h"

namespace match {

// Three sweets, each of a colour that the level names or leaves to chance. When all are lit it breaks what
// lies within three steps, whatever stands between.
class CandyCornObject : public ColorFilledObject {
 public:
  CandyCornObject(AbstractBoard& board, GameObjectType type) : ColorFilledObject(board, type) {
    setSlots(std::vector(SWEETS, MatchColor::ANY));
  }

  void onMade(const ObjectRecord& record) override {
    std::vector<MatchColor> colors = multiColor(record.stored["color"].text());
    colors.resize(SWEETS, MatchColor::ANY);
    if (board().isGameBoard()) {
      const auto& game = static_cast<const Board&>(board());
      colors = selectMultiColor(colors, game.defaultColorSet(), SWEETS, game.randomColor, game.random());
    }
    setSlots(colors);
  }

 protected:
  void goOff() override {
    constexpr int REACH = 4;
    breakType = BreakType::BOMB;
    board().presenter().playSound("sound_explosion");
    for (GameObject* piece : ObjectBreakerUtil::getDiamondArray(*this, REACH))
      board().presenter().shine(*piece);
    ObjectBreakerUtil::breakDiamond(*this, REACH);
    doBaseExplode();
  }

 private:
  static constexpr size_t SWEETS = 3;
};

BOARD_PIECE(CandyCornObject)

}  // namespace match
