#pragma once

#include "features/events/BaseEventManager.h"
#include "model/LevelGuest.h"

namespace match {

// Levels won in a row. With each step that the row reaches, the companion gets a better hat, and from then on
// every level begins with that step's boosters. A lost level ends the row, unless the player saves it by a
// video. How long the row is, the profile knows (`User::currentStreak`). What players see of it is in
// StreakViews.cpp.
//
// After its first move a level counts as lost until it ends, also when the game is closed meanwhile.
class StreakManager final : public BaseEventManager, public LevelGuest {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.StreakManager",
                                    TYPE = "sombreroBonusEvent";

  StreakManager(const FeatureServices& services, GeneralEventManager& events);
  // None without a game.
  static StreakManager* current();

  void init() override;
  void updateManager() override;

  // ## The row and its steps
  // The event runs for this player; and a row is under way, too.
  bool streakEventActive() const;
  bool streakActive() const;
  // How many steps the row has reached, and the levels that each of them takes.
  int getStreakTier() const;
  int tierOf(int streak) const;
  std::vector<int> thresholds() const;
  // Of the next level: records with "type" and "source".
  rt::Value getCurrentRewards() const;
  // The row as it was last seen.
  int previousStreak() const { return _previousStreak; }
  void setPreviousStreak(int streak) { _previousStreak = streak; }

  // ## A lost level that may be made good
  bool canWatchAd() const;
  // The player has seen the video, or doesn't want to.
  void saveStreak();
  void giveUpStreak();

  void attemptStarts(const LevelDef& level) override;
  void firstMoveMade(bool byPlayer) override;
  void lifeReturned() override { setResetFlag(false); }
  void attemptLost(const LevelDef& level, bool moved) override;

  bool showPopup(std::function<void()> closed) override;
  bool popupFlowShow(const rt::Value& row) override;
  void addBadge(BadgeLayoutGroup& column) override;
  std::optional<EventRow> getSocialPanelEventRowData() override;
  std::vector<LosableItem> atStake() override;
  std::optional<LastChance> lastChance(bool moved) override;
  rt::Ref<BaseUiElement> summary() override;
  int64_t getScheduleTime(std::string_view type) override;
  void cheatStartEvent(const rt::Value& customEventData = {}) override;

  void recover(std::string_view key, uint32_t version, const rt::Value& blob) override;
  rt::Value persist(std::string_view key) override;

 private:
  bool isRunning() const;
  rt::Value tiers() const;
  // The hat that the companion wears: a better one comes when the player has been told.
  int seenTier() const;
  bool isOnline() const;
  void answerQuestions();
  void setResetFlag(bool value);
  void loseStreak();
  bool showAdPopup();
  bool showSuccessPopup();

  // For the analysts, who count the runs at each step.
  rt::Value taskRecord(int tier);
  int levelsTo(int tier) const;
  void sendStartTrackingEvent();
  void sendUpdateTrackingEvent(std::string_view resultType, bool tierUp);
  void trackStreakReward(std::string_view item) const;

  int _previousStreak = 0, _retries = 0;
  double _lastUpdateTimestamp = 0;
  std::vector<int> _eventStartCount;
  // A level or an offer is open that counts as a loss if nobody ends it.
  bool _shouldReset = false;
  // It was a loss, and the player may still answer the offer on the map.
  bool _isLossWaiting = false;
  // The row has grown, or has ended, and the player doesn't know yet.
  bool _showSuccess = false, _showFailure = false;
};

}  // namespace match
