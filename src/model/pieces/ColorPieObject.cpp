/*
 * Hands its colours to the base class as slots. When it goes off, it plays the suck-in effect,
 * books its own explosion for 0.7 later and has the board broken at the times in RINGS.
 */
#include "logic/ObjectBreakerUtil.h"
#include "model/pieces/ColorFilledObject.h"

namespace match {

// A slice for each colour; its small make does without purple. A full one breaks the whole board.
class ColorPieObject : public ColorFilledObject {
 public:
  ColorPieObject(AbstractBoard& board, GameObjectType type) : ColorFilledObject(board, type) {
    std::vector<MatchColor> slices = {MatchColor::RED,    MatchColor::GREEN,  MatchColor::BLUE,
                                      MatchColor::YELLOW, MatchColor::ORANGE, MatchColor::PURPLE};
    // PURPLE must stay last, for pop_back takes off the last slice.
    if (type == GameObjectType::COLOR_PIE_5) slices.pop_back();
    setSlots(slices);
  }

 protected:
  void goOff() override {
    constexpr double SUCKING = 0.7;
    constexpr double RINGS[] = {0.8, 0.805, 0.81, 0.815, 0.82, 0.825, 0.83, 0.835, 0.84};
    breakType = BreakType::DOUBLE_RAINBOW;
    board().presenter().playEffect(*this, "suckInEffect");
    // The reference keeps the pie alive until then; one disposed of meanwhile is left alone.
    board().presenter().wait(SUCKING, *this, [pie = rt::Ref<ColorPieObject>(this)] {
      if (!pie->isDisposed()) pie->doBaseExplode();
    });
    ObjectBreakerUtil::breakAllWithTime(*this, RINGS);
  }
};

BOARD_PIECE(ColorPieObject)

}  // namespace match
