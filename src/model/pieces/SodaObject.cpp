#include "logic/ObjectBreakerUtil.h"
#include "model/BoardConfig.h"

namespace match {

// A bottle that fills up with matches of its colour beside it. The next one lets it off, in the direction
// that its data say.
class SodaObject : public GameObject {
 public:
  SodaObject(AbstractBoard& board, GameObjectType type) : GameObject(board, type, BreakType::SODA) {
    explodeNum = board.config().SODA_GOAL;
    explodeCount = 1;
  }

  void onMade(const ObjectRecord&) override {
    if (direction(data().text()) == Direction::NONE) setData("S");
  }
  void onMatchBeside(GameObject& matched) override {
    if (matched.color() == color()) explode(matched.animationOffset);
  }

  // Each hit of a step fills it, whatever lies over it.
  void explode(double = 0) override {
    if (isDisposed() || has(EXPLODED)) return;
    if (explodeCount >= explodeNum) return forceExplode();
    ++explodeCount;
    const bool isFull = explodeCount >= explodeNum;
    board().presenter().playSound(isFull ? "sfx_soda_fill_full" : "sfx_soda_fill_half");
    board().presenter().changed(*this);
    board().presenter().queueEmpty();
  }
  void forceExplode() override {
    if (isDisposed() || has(EXPLODED)) return;
    mark(EXPLODED);
    explodeCount = explodeNum;
    board().presenter().playSound("sfx_soda_explode");
    doExplode();
  }

 protected:
  void breakPattern() override {
    if (breakType == BreakType::SODA)
      ObjectBreakerUtil::breakFromObjectInDirection(*this, direction(data().text()));
  }
};

BOARD_PIECE(SodaObject)

}  // namespace match
