#pragma once

#include "features/events/BaseEventManager.h"
#include "features/hunt/WantedBanditosEventInstance.h"
#include "model/LevelGuest.h"

namespace match {

// The hunt for a bandit: tells who is wanted, where he sits, and how it has ended. What players see of it is
// in HuntViews.cpp.
class WantedBanditosEventManager final : public BaseEventManager, public LevelGuest {
 public:
  using Instance = WantedBanditosEventInstance;
  static constexpr std::string_view KEY = "com.vessoria.match.controller.WantedBanditosEventManager";
  static constexpr std::string_view WANTED_BANDITOS_NAMES[] = {"chato", "cuchillo", "plomo"};

  WantedBanditosEventManager(const FeatureServices& services, GeneralEventManager& events);
  // None without a game.
  static WantedBanditosEventManager* current();

  void updateManager() override;
  Instance* currentEventInstance() const;
  bool currentEventPassable() const override;
  // He still waits.
  bool showBanditoInMap() const;
  bool isPlayingBanditoLevel() const;

  bool showPopup(std::function<void()> closed) override;
  // By the "type" of the row's "params": "showClaimPopup", "showEscapedPopup" or "showPopup".
  bool popupFlowShow(const rt::Value& row) override;
  bool showClaimPopup();
  // False when there is nothing to say; then `leave` is never called.
  bool showEscapedPopup(std::function<void()> leave);

  void levelStarts(const LevelDef& level) override;
  void boosterUsed(std::string_view id) override;
  void attemptLost(const LevelDef& level, bool moved) override;
  void levelWon(const LevelDef& level, int collected, int unlockedBefore) override;

  void addBadge(BadgeLayoutGroup& column) override;
  std::vector<LosableItem> atStake() override;
  bool hasReward() override;
  rt::Ref<BaseUiElement> summary() override;
  bool showLoss(const std::function<void()>& leave) override;

  void recover(std::string_view key, uint32_t version, const rt::Value& blob) override;

  void cheatStartEvent(const rt::Value& customEventData = {}) override;
  void cheatSetState(Instance::Name state);
  void cheatExpireEvent() override;

 protected:
  void assignCurrentEventInstance(EventInstance& instance) override;

 private:
  void followPlayer();
  void onExpire();
  bool askToQuit(const GameQuestions::Then& leave);
  // From his level, for good; `leave` follows once that was seen. False when there is nothing to say.
  bool letEscape(const std::function<void()>& leave);
};

}  // namespace match
