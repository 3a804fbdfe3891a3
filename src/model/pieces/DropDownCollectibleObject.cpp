#include "logic/BoardMatcher.h"
#include "model/Board.h"
#include "model/CollectibleManager.h"

namespace match {

// Falls like a piece, matches with nothing, and is collected when it stands on a collector. Each one serves
// one goal, by whose id it also looks.
class DropDownCollectibleObject : public GameObject {
 public:
  DropDownCollectibleObject(AbstractBoard& board, GameObjectType type) : GameObject(board, type) {
    explodeSound = "sound_explode_collectible";
  }

  void onMade(const ObjectRecord&) override {
    if (!board().isGameBoard()) return;
    auto* manager = static_cast<Board&>(board()).objectiveManager("drop_down");
    if (manager) _id = static_cast<CollectibleManager*>(manager)->getNextCollectibleId();
  }
  std::string_view id() const override { return _id; }
  bool isWantedBy(const LevelRequirementDef& goal) const override { return !_id.empty() && goal.id == _id; }

  // One that the player swapped onto the collector counts only if the swap matches something.
  bool willSelfExplode(const BoardMatcher& matcher, GameObject* const* swapped) const override {
    if (!board().getObject(xGrid(), yGrid(), GameObjectType::COLLECTOR)) return false;
    if (!swapped || (swapped[0] != this && swapped[1] != this)) return true;
    return matcher.hasMatchOnObject(swapped[swapped[0] == this ? 1 : 0]);
  }

  rt::Ref<GameObject> clone() const override {
    rt::Ref<GameObject> copy = GameObject::clone();
    static_cast<DropDownCollectibleObject&>(*copy)._id = _id;
    return copy;
  }

 private:
  std::string _id;
};

BOARD_PIECE(DropDownCollectibleObject)

}  // namespace match
