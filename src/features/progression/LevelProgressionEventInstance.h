#pragma once

#include "features/events/EventInstance.h"
#include "model/level/LevelDef.h"

namespace match {

// One race for chests: so many new levels of the map lead to each of them. A chest is the player's at the
// moment when it's reached; whoever shows it comes later.
//
// Who begins to collect costumes finds the first one in these chests, part by part.
class LevelProgressionEventInstance final : public EventInstance {
 public:
  static constexpr std::string_view TYPE = "levelProgressionEvent";

  LevelProgressionEventInstance(const FeatureServices& services, rt::Value entry);
  static std::span<const Field<LevelProgressionEventInstance>> fields();
  // Whether what was kept of one has a chest that the player hasn't seen yet.
  static bool owes(const rt::Value& entry) {
    return entry["instanceState"].text() == STATE_PARTIALLY_COMPLETED;
  }

  // The last chest that was reached, -1 before the first; and how many levels were won, the last of them.
  int tierCount = -1, levelCount = -1, currentLevel = -1;
  // A level has counted, and the badge hasn't cheered yet.
  bool elementDoAnim = false;

  // How many levels lead to each chest. At the end of the map it may be fewer.
  std::vector<int> levelTiers() const { return levelTiers(unlockedLevel()); }
  // The look of each chest.
  std::vector<int> chestTiers() const;
  int lookOf(int tier) const;
  int nextTier() const;
  // The map has enough levels left for the last chest.
  bool possibleToFinish() const { return canReach(levelTiers(), unlockedLevel()); }
  bool isLastTier(int tier) const { return tier >= static_cast<int>(data["tiers"].size()) - 1; }

  // The level has begun; and it's won, with the next one open already.
  void noteLevel(const LevelDef& level);
  void tryAddLevelCount(const LevelDef& level, int unlockedBefore);
  // The chest that was reached last is shown: on to the next one, or it was the last.
  void changeEventState();

  bool instanceStateRunning() const override {
    return EventInstance::instanceStateRunning() && possibleToFinish() &&
           (!aboutToAward() || now() < eventExpireServerTime);
  }
  bool aboutToAward() const {
    return instanceState == STATE_PARTIALLY_COMPLETED || instanceState == STATE_COMPLETED;
  }
  void initEvent() override;
  void resetEvent() override;
  void updateEventData(const rt::Value& entry, bool dispatch = true) override;
  bool isClaimed() const override;
  // A part of a costume lies in that chest; or in one that still lies ahead.
  bool hasCostume(int tier) const { return promised(tier).has("costume"); }
  bool hasCostumeReward() const override;
  std::vector<RewardDef> claimRewards(int tier) override;
  std::vector<RewardDef> getRewardsArray(int tier) override;
  Name getCurrentEventStatusForSocialPanel() const override;

 protected:
  void onTimerUpdate() override;

 private:
  void read(const rt::Value& entry) override;
  std::vector<int> distances() const;
  int unlockedLevel() const;
  bool canReach(const std::vector<int>& tiers, int unlocked) const;
  std::vector<int> levelTiers(int unlocked) const;
  rt::Value promised(int tier) const;
  std::string firstCostumePart(int tier) const;
  void rememberGift(int tier, const std::vector<RewardDef>& gift);
};

}  // namespace match
