/*
 * Wears down ice with the match pieces that break on it, and frees a popsicle once its last cover
 * is gone. The ice lies in the UNDER layer and popsicles in FLOOR, so the two find each other by
 * position alone.
 */
#include <algorithm>

#include "model/GameObjectUtil.h"

namespace match {
namespace {

// A popsicle's own cell is its upper left one, and y falls on the way down. One of 2x2 at (2, 5)
// spans x 2 to 3 and y 5 to 4, so a cover at (3, 4) gives right 1 and down 1 and lies on it.
bool covers(const GameObject& popsicle, const GameObject& cover) {
  const int right = cover.xGrid() - popsicle.xGrid(), down = popsicle.yGrid() - cover.yGrid();
  return right >= 0 && right < popsicle.fieldWidth() && down >= 0 && down < popsicle.fieldHeight();
}

}  // namespace

// Ice over a part of a popsicle. It cracks with each piece that breaks on it.
class PopsicleCoverObject : public GameObject {
 public:
  PopsicleCoverObject(AbstractBoard& board, GameObjectType type) : GameObject(board, type) {
    explodeSound = "sound_ice_break";
    reduceSound = "sound_ice_crack";
  }

  void setData(const rt::Value& data) override {
    GameObject::setData(data);
    readHits(data);
  }
  void onHitWithin(GameObject& hit) override {
    if (GameObjectUtil::isMatchObject(hit)) explode(hit.animationOffset);
  }

 protected:
  void doExplode() override {
    GameObject::doExplode();
    if (explodeCount >= explodeNum) freePopsicles();
  }

 private:
  void freePopsicles() {
    // A copy, because exploding a popsicle may change the layer during the loop.
    const AbstractBoard::Objects floor = board().layer(Layer::FLOOR);
    for (const rt::Ref<GameObject>& popsicle : floor) {
      if (!popsicle || popsicle->type() != GameObjectType::POPSICLE || !covers(*popsicle, *this)) continue;
      // One broken cover isn't enough for a popsicle over several cells.
      if (isStillCovered(*popsicle)) continue;
      // Glass over its corner doesn't hold it.
      popsicle->mark(ADJACENT_MATCH);
      popsicle->explode(animationOffset);
    }
  }
  bool isStillCovered(const GameObject& popsicle) const {
    const AbstractBoard::Objects& under = board().layer(Layer::UNDER);
    // This cover is left out, as it may still stand in the layer while it breaks.
    return std::any_of(under.begin(), under.end(), [&](const rt::Ref<GameObject>& cover) {
      return cover && cover != this && cover->type() == type() && covers(popsicle, *cover);
    });
  }
};

BOARD_PIECE(PopsicleCoverObject)

}  // namespace match
