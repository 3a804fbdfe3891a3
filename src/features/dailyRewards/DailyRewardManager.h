#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>
#include <string_view>

#include "features/GameQuestions.h"
#include "features/events/LiveFeature.h"
#include "features/rewards/GrantLedger.h"
#include "runtime/core/EventDispatcher.h"

namespace match {

class RewardsManager;
class TimeManager;
class User;

// A chest for each day in a row. The next one can be opened a day after the last; who stays away for two days
// begins anew, and so does who has opened them all. "dailyRewardsConfig" says what lies in them.
class DailyRewardManager final : public AbstractPersistableObject<DailyRewardManager>, public LiveFeature {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.DailyRewardManager";
  static constexpr int TUTORIAL_STEPS = 4;
  // The flow of popups on the map may show the calendar: after the start, on each new day, and when the
  // player has come to another level.
  static constexpr std::string_view TRIGGER_POPUP = "triggerDailyRewardsPopup";

  struct Services {
    rt::EventDispatcher& bus;
    GameQuestions& questions;
    const TimeManager& clock;
    User& user;
    GrantLedger& ledger;
    const RewardsManager& rewards;
    std::function<void()> openCalendar;
  };
  explicit DailyRewardManager(Services services) : _services(std::move(services)) {}

  // Before the ledger finishes what the last run left open.
  void joinLedger();
  // Of each day, and of each run.
  void init() override;
  void updateManager() override;
  // The clock has moved, and the days go on where they were. In milliseconds.
  void moveClaim(double by);
  // Shows the calendar on the map when a chest waits.
  bool popupFlowShow(const rt::Value& row) override;
  void openCalendar() const { _services.openCalendar(); }

  // It's on, and the player has come far enough.
  bool isOffered() const;
  bool isAboveMinimumLevel() const;
  bool canCollectDailyReward() { return getTimeLeftToNewDaily() == 0; }
  bool isDailyRewardMissed() { return getTimeLeftToDailyReset() == 0; }
  // In seconds: until the next chest, and until the days are no longer in a row.
  double getTimeLeftToNewDaily() { return timeLeft(1); }
  double getTimeLeftToDailyReset() { return timeLeft(2); }
  // In milliseconds, until somebody who goes now should hear of the chests.
  std::optional<double> getReminderDelay() const;
  std::string getTimeLeftToNewDailyFormatted();
  std::string getTimeLeftToDailyResetFormatted();

  int daysAmount() const;
  // The day whose chest comes next, from 1 on; 0 before the calendar was opened for the first time.
  int collectedRewards() const { return _collectedRewards; }
  std::string chestOf(int day) const;
  // What lies in it, as the config has it. Which part of a costume that is shows when it's first asked for,
  // and stays so.
  const rt::Value& rewardsOf(int day);
  // Who missed a day or has them all begins at the first one. Kept with the next claim.
  void beginAnewIfOver();
  // Gives the player what lies in today's chest, and is done with this day: both or neither, even if the game
  // ends at this moment. False when there was nothing to claim.
  bool sendRewardsToUser();

  // ## The first time, somebody explains the calendar
  bool inTutorial() const { return _inTutorial; }
  // It always begins at its beginning, however far it came the last time.
  void startTutorial();
  void endTutorial() { _inTutorial = false; }
  // Tells of the next step: 1 to 4, then TUTORIAL_END.
  static constexpr int TUTORIAL_END = 6;
  void tutorialNext();

  std::optional<EventRow> getSocialPanelEventRowData() override;

  // For developers: the chest of that day waits; -1 for a new player.
  void cheatReset(int collect);

  static std::span<const Field<DailyRewardManager>> fields();

 private:
  const rt::Value& rewardsData() const;
  rt::Value drawCostumes(const rt::Value& rewards) const;
  int today() const;
  double timeLeft(int days);
  void resetRewards(int collect);
  void track(const rt::Value& reward, int day) const;

  Services _services;
  // Chests with parts of costumes, by their day.
  std::map<int, rt::Value> _drawn;
  int _collectedRewards = 0;
  double _lastClaimTime = 0;  // in milliseconds since 1970; 0 is never
  bool _tutorialShown = false;
  bool _inTutorial = false;
  int _tutorialStep = 0;
  // The last day that has begun in this run.
  int _begunOn = 0;
};

}  // namespace match
