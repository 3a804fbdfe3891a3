/*
 * Keeps a two-sided coin whose side decides its picture, its points, the goals it counts for and
 * what a hit does. The side is set once from the data and flips with each completed move. Breaking
 * it good side up throws the pieces described under "spawn" before the coin itself goes.
 */
#include "logic/ThrownPieces.h"
#include "model/BoardConfig.h"
#include "runtime/core/Numbers.h"

namespace match {

// A coin that turns over with each move. With its good side up a match beside it pays out three pieces; with
// the other one it is just in the way.
class PesoObject : public GameObject {
 public:
  using GameObject::GameObject;

  void onMade(const ObjectRecord&) override {
    constexpr int EITHER = 2;
    // Status 1 starts with the bad side up and 2 tosses for it; any other number, such as 0, gives
    // the good side.
    const int side = rt::toInt(rt::toNumber(data()["status"]));
    _isGood = side == EITHER ? board().random().nextNumber() < 0.5 : side != 1;
    board().events.on<&PesoObject::onMoveDone>(BoardEventType::VALID_MOVE_COMPLETE_LOWER_PRIORITY, *this);
  }
  void onMatchBeside(GameObject& matched) override { explodeBeside(matched); }

  std::string_view id() const override { return _isGood ? "0" : "1"; }
  int points() const override {
    return _isGood ? board().config().pesoPositiveScore : board().config().pesoNegativeScore;
  }
  // A goal with status 0 wants good coins, 1 bad ones, and 2 takes either.
  bool isWantedBy(const LevelRequirementDef& goal) const override {
    return goal.statusData == (_isGood ? 0 : 1) || goal.statusData == 2;
  }
  double butterflyScore(double score, const GameObject& butterfly) const override {
    if (_isGood) score += board().config().butterfly.of(type()).pesoPositive;
    return GameObject::butterflyScore(score, butterfly);
  }
  // The side changes during play and the data don't follow, so it is copied by hand.
  rt::Ref<GameObject> clone() const override {
    rt::Ref<GameObject> copy = GameObject::clone();
    static_cast<PesoObject&>(*copy)._isGood = _isGood;
    return copy;
  }

 protected:
  void doExplode() override {
    BoardPresenter& presenter = board().presenter();
    if (!_isGood) {
      presenter.playSound("sound_neg_peso_break");
      return GameObject::doExplode();
    }
    // A good coin yields only to a match beside it or a booster. Any other hit is taken back by
    // setting the count to 0, so that it doesn't add up towards breaking.
    if (!has(ADJACENT_MATCH) && !has(FROM_BOOSTER)) {
      explodeCount = 0;
      presenter.wiggle(*this);
      return presenter.playEffect(*this, "resist");
    }
    presenter.playSound("sound_pos_peso_break");
    // The payout is drawn anew for each target, so the three pieces may differ.
    const rt::Value& paid = data()["spawn"];
    for (const rt::Ref<GameObject>& target : ThrownPieces::pickTargets(*this, 3))
      ThrownPieces::throwOnto(
          *this, target,
          ThrownPieces::draw(board(), paid["type"].text(), matchColor(paid["color"].text()), paid["data"]));
    GameObject::doExplode();
  }

 private:
  void onMoveDone() {
    _isGood = !_isGood;
    board().presenter().playSound(_isGood ? "sound_peso_neg_to_pos" : "sound_peso_pos_to_neg");
    board().presenter().changed(*this);
  }

  bool _isGood = true;
};

BOARD_PIECE(PesoObject)

}  // namespace match
