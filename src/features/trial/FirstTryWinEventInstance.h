#pragma once

#include "features/events/EventInstance.h"

namespace match {

// One trial: some levels that the player has won before, to be won again, each at the first go. So many of
// them bring a chest, all of them the golden one. Time runs out, but a chest that was won stays.
class FirstTryWinEventInstance final : public EventInstance {
 public:
  static constexpr Name TYPE = "firstTryWinEvent";
  // What the analysts hear.
  static constexpr Name TR_EVENT_START = "trEventStart", TR_BADGE_CLICKED = "trBadgeClicked",
                        TR_PLAY_CLICKED = "trPlayClicked", TR_LEVEL_COMPLETE = "trLevelComplete",
                        TR_EVENT_END = "trEventEnd", TR_CLAIM_REWARDS = "trClaimRewards";

  FirstTryWinEventInstance(const FeatureServices& services, rt::Value entry);
  static std::span<const Field<FirstTryWinEventInstance>> fields();
  // Whether what was kept of one still has a chest for the player.
  static bool owes(const rt::Value& entry);

  // In the order of play: "id", the level's number; "attempts", 0 or 1; and "ftw", whether that one was won.
  const rt::Value& levels() const { return _eventLevels; }
  bool hasLevel(int numericId) const;
  // That is still to be played.
  bool isOpen(int numericId) const;
  // 0 when all were played.
  int getNextLevelToPlay() const;
  int getLastLevelPlayed() const;
  int getLevelsWon() const;
  int getLevelsLost() const;
  // Only the first go at each counts; false for every other one.
  bool countLevel(int numericId, bool isWon);

  // How many wins bring each chest.
  std::vector<int> getTiers() const;
  // The first one that was won and is still shut; -1 for none.
  int getUnclaimedTier() const;

  void trackEvent(Name step) const;
  // Every level was played, and no chest is left: it's over before its time.
  void endIfPlayed();

  void initEvent() override;
  void setupNewEvent() override { drawLevels(); }
  void resetEvent() override;
  // With the last chest.
  bool isClaimed() const override;
  std::vector<RewardDef> claimRewards(int tier = 0) override;
  std::vector<RewardDef> getRewardsArray(int tier = 0) override;

 protected:
  void read(const rt::Value& entry) override;
  void onTimerUpdate() override;

 private:
  void drawLevels();
  void setLevels(const rt::Value& levels);
  rt::Value recordOf(int numericId) const;

  rt::Value _eventLevels = rt::Value::list(), _claimedTiers = rt::Value::list();
};

}  // namespace match
