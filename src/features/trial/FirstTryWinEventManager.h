#pragma once

#include "features/events/BaseEventManager.h"
#include "features/trial/FirstTryWinEventInstance.h"
#include "model/LevelGuest.h"

namespace match {

// Ravell's trial: levels to be won at the first go, and chests for those who do. It also lets a sword strike
// on the map when a new level was won so, and explains that once. What players see of it is in
// TrialViews.cpp.
class FirstTryWinEventManager final : public BaseEventManager, public LevelGuest {
 public:
  using Instance = FirstTryWinEventInstance;
  static constexpr std::string_view KEY = "com.vessoria.match.controller.FirstTryWinEventManager";

  FirstTryWinEventManager(const FeatureServices& services, GeneralEventManager& events);
  // None without a game.
  static FirstTryWinEventManager* current();

  void updateManager() override;
  Instance* currentEventInstance() const;
  bool currentEventPassable() const override;
  // The one that the player is on its way through; 0 outside the trial.
  int nextLevelInFlow() const;

  bool showPopup(std::function<void()> closed) override;
  // By the "type" of the row's "params": "animationStart", "showFTUE", "showPopup" or "showRewards".
  bool popupFlowShow(const rt::Value& row) override;
  bool showFTUEPopup();
  bool showRewardsPopup();
  void setShownFTUE();

  void attemptLost(const LevelDef& level, bool moved) override;
  void levelWon(const LevelDef& level, int collected, int unlockedBefore) override;

  void addBadge(BadgeLayoutGroup& column) override;
  bool hasReward() override;
  rt::Ref<BaseUiElement> summary() override;

  rt::Value persist(std::string_view key) override;
  void recover(std::string_view key, uint32_t version, const rt::Value& blob) override;

 private:
  void readOlder(const rt::Value& blob) const;
  void onUnlockLevel();
  bool startSword();
  bool showFailure();

  // The level whose sword is still to strike; -1 for none.
  int _pendingSwordAnimationLevel = -1;
  bool _showFTUEReady = false, _shownFTUE = false;
};

}  // namespace match
