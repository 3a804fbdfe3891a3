#pragma once

#include <cmath>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "app/Record.h"
#include "features/events/FeatureServices.h"
#include "features/rewards/RewardDef.h"
#include "runtime/core/EventDispatcher.h"

namespace match {

// One occurrence of a timed event: this week's collection, say. Its type and the time of its start tell it
// from all others. It watches the clock and says what is due; the GeneralEventManager decides what becomes of
// it, and keeps its `data`, where whatever must outlive a run of the game is written.
//
// Kinds of events derive from it for their own progress and rules. Times are in seconds since 1970.
class EventInstance : public rt::EventDispatcher {
 public:
  using Name = std::string_view;
  // What it sends, with itself as data.
  static constexpr Name EVENT_TYPE_START = "eventTypeStart", EVENT_TYPE_TIMER_UPDATE = "eventTypeTimerUpdate",
                        EVENT_TYPE_EXPIRE = "eventTypeExpire", EVENT_TYPE_COMPLETE = "eventTypeComplete",
                        EVENT_TYPE_PARTIAL_COMPLETE = "eventTypePartialComplete",
                        EVENT_TYPE_KILL_REQUIRE = "eventTypeKillRequire",
                        EVENT_TYPE_LOCAL_DATA_UPDATE = "eventTypeLocalDataUpdate";
  static constexpr Name STATE_WAITING = "stateWaiting", STATE_RUNNING = "stateRunning",
                        STATE_PARTIALLY_COMPLETED = "statePartialComplete", STATE_COMPLETED = "stateComplete",
                        STATE_EXPIRED = "stateExpire", STATE_HIDING = "stateHiding", STATE_DEAD = "stateDead";
  // How the side panel groups it.
  static constexpr Name SOCIAL_PANEL_STATE_NEW_EVENT = "newEvent",
                        SOCIAL_PANEL_STATE_UNCLAIMED_EVENT = "unclaimed",
                        SOCIAL_PANEL_STATE_IN_PROGRESS_EVENT = "inProgress";

  // `entry` is a config's, or what was kept of one: every field of that name is taken from it, once the
  // object is whole.
  EventInstance(const FeatureServices& services, rt::Value entry);
  static std::span<const Field<EventInstance>> fields();
  // Whether what was kept of one still has a prize for the player. A type may have an answer of its own.
  static bool owes(const rt::Value&) { return false; }

  std::string eventType;
  bool manuallyMade = false;
  // Not a number where the config doesn't say: it never starts, or is over at once.
  double eventStartServerTime = NAN, eventExpireServerTime = NAN;
  // The player has to be beyond that level of the map.
  int levelMustPass = 0;
  rt::Value rewards;
  // Belongs to the list that is saved: what is written here is the same object there.
  rt::Value data;
  std::string instanceState{STATE_WAITING};
  bool unclaimed = false;
  // Popups that were shown in this run, by names such as "event_on".
  rt::Value shown = rt::Value::object();

  virtual double timeLeft() const { return _timeLeft; }
  virtual bool instanceStateRunning() const {
    return instanceState == STATE_RUNNING || instanceState == STATE_PARTIALLY_COMPLETED;
  }

  // ## What the GeneralEventManager calls
  // It begins, or goes on in a new run of the game; then its progress is there already.
  virtual void initEvent() {}
  // Starts the clock anew, unless the event is over; what is due is told within the call.
  void initInstanceTime();
  virtual void completeEvent();
  virtual void partialCompleteEvent() { updateTimeStamp(); }
  virtual void expireEvent();
  virtual void killEvent() { clearTimer(); }
  void updateInstanceState(Name state);
  // A config lists it once more, perhaps with other times or rewards.
  virtual void updateEventData(const rt::Value& entry, bool dispatch = true);

  // ## What the manager of its type calls
  virtual void setupNewEvent() {}
  virtual void resetEvent() {}
  virtual bool hasCostumeReward() const;
  // The player has its prize, whatever became of what was kept of it.
  virtual bool isClaimed() const;
  // Gives what is promised, once; what came of it.
  virtual std::vector<RewardDef> claimRewards(int tier = -1);
  // The same, to be shown right before: what is left to chance is drawn now, and then given.
  std::vector<RewardDef> drawRewards();
  // What is promised.
  virtual std::vector<RewardDef> getRewardsArray(int tier = 0);
  virtual Name getCurrentEventStatusForSocialPanel() const { return SOCIAL_PANEL_STATE_IN_PROGRESS_EVENT; }

 protected:
  void onCreated() override;
  void onDispose() override;
  // Takes the fields; a kind of event with fields of its own takes those after the base's.
  virtual void read(const rt::Value& entry) { fillRecord(*this, entry); }
  // Notes a change of progress, and has everything saved.
  void updateTimeStamp();
  // Into `data` too, so that it's there again after a restart.
  void keep(Name key, rt::Value value);
  void signal(Name event) { dispatchEventWith(event, false, rt::Value(this)); }
  virtual void onTimerUpdate();
  // Without a costume's part for players who have no wardrobe yet.
  rt::Value getRewardsCheckingCostumeObj(const rt::Value& rewards) const;
  void hideCostumes(std::vector<RewardDef>& shown) const;
  double now() const;

  const FeatureServices& services() const { return _services; }
  std::string _eventKey;
  double _timeLeft = -1;

 private:
  void clearTimer();
  std::vector<RewardDef> draw();

  const FeatureServices _services;
  rt::Value _entry;
  rt::Timers::Id _timer{};
  double _currentTimeStamp = -1;
};

}  // namespace match
