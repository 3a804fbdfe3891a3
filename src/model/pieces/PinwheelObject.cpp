#include <algorithm>

#include "logic/ObjectBreakerUtil.h"

namespace match {

// Each match beside it lights a blade. With the last one it breaks all pieces of its colour.
class PinwheelObject : public GameObject {
 public:
  PinwheelObject(AbstractBoard& board, GameObjectType type) : GameObject(board, type) {
    morphType = BreakType::PINWHEEL;
    explodeNum = FEWEST;
  }

  void setData(const rt::Value& data) override {
    GameObject::setData(data);
    explodeNum = data.isNumber() ? std::clamp(data.integer(), FEWEST, MOST) : FEWEST;
  }
  void onMatchBeside(GameObject& matched) override { explodeBeside(matched); }

 protected:
  void doExplode() override {
    const bool isFull = explodeCount >= explodeNum;
    for (const char* sound : {"sound_gateway_warp", "sound_peso_neg_to_pos",
                              isFull ? "sound_create_rainbow" : "sound_explode_timer"})
      board().presenter().playSound(sound);
    if (isFull) return GameObject::doExplode();
    board().presenter().changed(*this);
    board().presenter().wait(TO_SEE_A_BLADE, *this, {});
  }
  void breakPattern() override {
    // The step before may have taken it away.
    morphType = BreakType::PINWHEEL;
    ObjectBreakerUtil::breakTheSameColor(*this);
  }

 private:
  static constexpr double TO_SEE_A_BLADE = 0.6;
  static constexpr int FEWEST = 3, MOST = 6;
};

BOARD_PIECE(PinwheelObject)

}  // namespace match
