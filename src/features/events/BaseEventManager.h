#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "features/events/EventInstance.h"
#include "features/events/LiveFeature.h"
#include "gs/persist/Persistable.h"

namespace match {

class GeneralEventManager;

// Who looks after one type of timed event: binds the occurrence that runs now, and remembers which have
// passed. Its answers are those of a quiet event; each type has its own for progress, popups and prizes, and
// keeps what must outlive a run under its own name.
class BaseEventManager : public rt::Object, public gs::Persistable, public LiveFeature {
 public:
  // An event's own words: its type in the calendar, its config, what its ids for prizes and analysts begin
  // with, and under which names FlowPersistence has whether its introduction was shown; empty for none.
  struct Names {
    std::string_view key;  // where it is kept: a literal, since files have it
    std::string_view eventName, eventConfig, eventKey;
    std::string_view shownKey, idKey;
  };

  BaseEventManager(const FeatureServices& services, GeneralEventManager& events, const Names& names);
  // Brings back what was kept. For a whole object.
  void keepIn(gs::Persistence& persistence);
  void store();

  void init() override;
  void updateManager() override;

  // The one that runs; none without one.
  EventInstance* currentEventInstance() const { return _currentEventInstance.get(); }
  // Up to which start, in seconds since 1970, events of this type have passed.
  // Marks that were set while the clock was ahead hold once it's that late.
  double passedEventIndex() const;
  void updatePassedEventIndex(double passedEventIndex, bool force = false);
  int currentLevel() const { return _currentLevel; }
  virtual int getTimeLeft() const;
  double getTimeEnd() const;
  virtual std::vector<RewardDef> currentEventRewards();
  virtual bool currentEventPassable() const { return true; }
  bool currentEventActive() const { return _currentEventInstance && currentEventPassable(); }
  virtual bool showNextLevelPopup() const { return true; }
  // To the furthest level that is open.
  virtual void eventOnClicked();
  // In how many milliseconds the player is to be reminded of it; -1 for never.
  virtual int64_t getScheduleTime(std::string_view /*type*/) { return -1; }
  virtual void resetEventProgress(bool /*forced*/ = false) {}
  virtual void claimRewards();

  // ## For developers
  // A week of it, beginning now, with other settings where `customEventData` has them.
  virtual void cheatStartEvent(const rt::Value& customEventData = {});
  void cheatCompleteEvent();
  virtual void cheatExpireEvent();
  void cheatResetEvent();

  // Up to when events have passed, and the level of the last one; a type may have more to keep, or nothing.
  std::string_view persistableName() const override { return _names.key; }
  uint32_t persistableVersion() const override { return 0; }
  void recover(std::string_view, uint32_t, const rt::Value& blob) override;
  rt::Value persist(std::string_view) override;

 protected:
  virtual void setupNewEvent() {}
  virtual void assignCurrentEventInstance(EventInstance& instance);
  // A win waits that the last run's end cut off, and its level began while this occurrence ran.
  bool isOfOpenWin(const EventInstance& instance) const;
  virtual void removeCurrentEventInstance() { _currentEventInstance = nullptr; }
  virtual std::string getLevelForTracking() const { return std::to_string(_currentLevel); }
  void finishClaim();

  // ## What most types do alike
  // Its line in the side panel, with a countdown; a tap on it closes the panel and then opens `popup`.
  std::optional<EventRow> rowOf(std::string type, std::string picture, std::string titleKey,
                                std::function<void()> popup);
  // The next one that was completed, and whose prize wasn't shown in this run; from now on it was.
  EventInstance* takeCompleted();
  // Whether this occurrence's introduction was shown before, in this run or another.
  bool wasIntroShown() const;
  void rememberIntro();
  // For reminders "prefix_on" at its start, and "prefix_24", "_12" and "_2" so many hours before its end.
  int64_t getScheduleTime(std::string_view type, std::string_view prefix) const;
  // The one that runs or comes first; none when nothing is planned.
  const EventInstance* nextInstance() const;
  double now() const;

  const FeatureServices _services;
  GeneralEventManager& _generalEventManager;
  const Names _names;
  rt::Weak<EventInstance> _currentEventInstance;
  int _currentLevel = 0;

 private:
  struct Passed {
    double since, index;
  };

  std::string uniqueId() const;

  // The latest last.
  std::vector<Passed> _passed;
  rt::Weak<gs::Persistence> _persistence;
};

}  // namespace match
