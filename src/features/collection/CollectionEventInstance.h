#pragma once

#include "features/events/EventInstance.h"

namespace match {

// One collection: so many pieces of one kind or colour, from levels that are won while it runs. Who has them
// all claims the prize, whenever that is.
class CollectionEventInstance final : public EventInstance {
 public:
  static constexpr Name TYPE = "collectionEvent";

  CollectionEventInstance(const FeatureServices& services, rt::Value entry);
  static std::span<const Field<CollectionEventInstance>> fields();
  // Whether what was kept of one still has a prize for the player.
  static bool owes(const rt::Value& entry);

  int amountToCollect = 0, amountCollected = 0;
  // The type of a piece, or one of the match colours.
  std::string gameObjectType;
  // In which it was last counted.
  int currentLevel = -1;
  // What the last count has brought, of that beyond the goal, and whether the map still has to show it.
  int lastAmountCollected = 0, amountOver = 0;
  bool animatingCollection = false;

  // What views show: each a setting, or made of the piece's type.
  std::string objectTexture() const { return _objectTexture.empty() ? gameObjectType : _objectTexture; }
  std::string objectiveTextKey() const;
  std::string objectiveTextKeyPlural() const { return objectiveTextKey() + "_plural"; }
  std::string eventTitleKey() const;

  void addItemCount(int amount);
  bool isGoalReached() const { return amountToCollect > 0 && amountCollected >= amountToCollect; }
  // Ends it when the goal is reached.
  void checkEventProgress();

  void initEvent() override;
  void resetEvent() override;
  void updateEventData(const rt::Value& entry, bool dispatch = true) override;
  std::vector<RewardDef> claimRewards(int tier = -1) override;
  Name getCurrentEventStatusForSocialPanel() const override;

 protected:
  void read(const rt::Value& entry) override;
  void onTimerUpdate() override;

 private:
  int levelBefore() const;

  std::string _objectTexture, _objectiveTextKey, _eventTitleKey;
};

}  // namespace match
