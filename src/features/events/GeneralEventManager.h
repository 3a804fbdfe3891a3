#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "app/AbstractPersistableObject.h"
#include "features/events/EventInstance.h"
#include "features/events/LiveFeature.h"

namespace match {

// The calendar of all timed events. From their configs it makes an EventInstance for each occurrence, listens
// to what these say is due, and keeps their progress. It tells no event's manager: these fetch their
// instances.
class GeneralEventManager final : public AbstractPersistableObject<GeneralEventManager>, public LiveFeature {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.events.GeneralEventManager";
  using Instances = std::vector<rt::Ref<EventInstance>>;

  // How a kind of event differs from all others.
  struct Kind {
    std::function<rt::Ref<EventInstance>(const rt::Value& entry)> make;
    // Whether an occurrence that is over still has a prize for the player, by what was kept of it.
    std::function<bool(const rt::Value& entry)> owes;
  };

  explicit GeneralEventManager(const FeatureServices& services);
  // Before `init`; a type that nobody joins has plain instances.
  void join(std::string_view eventType, Kind kind) { _kinds.insert_or_assign(std::string(eventType), kind); }
  // A class of its own that needs nothing but these services.
  template <class Event>
  void join(const FeatureServices& services) {
    join(Event::TYPE, {[services](const rt::Value& entry) -> rt::Ref<EventInstance> {
                         return rt::make<Event>(services, entry);
                       },
                       Event::owes});
  }
  // What an older release has kept with an event's manager belongs to its occurrence, which is known by its
  // "eventId". Before `init`.
  void takeOver(std::string_view eventType, const rt::Value& eventId, rt::Value progress);
  // Reads the calendar. Once.
  void init() override;
  // Those that are over make room, and each day the next ones come.
  void updateManager() override { updateInstances(); }
  void updateInstances();

  // The server has changed the calendar.
  void onConfigUpdate();

  // As a config's entry, once the calendar stands.
  void addEventData(const rt::Value& entry);
  const Instances& getEventInstances(std::string_view eventType) const;
  // For the analysts.
  std::vector<std::string> getAllActiveEventInstances() const;
  // One of the running events has a part of a costume among its prizes.
  bool hasAnEventCostumeReward() const;

  void completeEvent(EventInstance& instance);
  void partialCompleteEvent(EventInstance& instance);
  void expireEvent(EventInstance& instance);
  void killEvent(EventInstance& instance);
  // All begin anew.
  void cheatResetEventLocalData();

  rt::Value persist(std::string_view) override;
  void recover(std::string_view, uint32_t, const rt::Value& blob) override;

 private:
  void followClock();
  void readLists();
  void takeConfigs();
  void takeSaved();
  void take(const rt::Value& entry, bool isSaved);
  void addOlderProgress(rt::Value entry) const;
  void create(const rt::Value& entry);
  void gatherNukes();
  void applyNukes();
  void onStart(rt::Event& event);
  void onComplete(rt::Event& event) { completeEvent(*event.data().instance<EventInstance>()); }
  void onPartialComplete(rt::Event& event) { partialCompleteEvent(*event.data().instance<EventInstance>()); }
  void onExpire(rt::Event& event) { expireEvent(*event.data().instance<EventInstance>()); }
  void onKillRequire(rt::Event& event) { killEvent(*event.data().instance<EventInstance>()); }
  void end(EventInstance& instance, EventInstance::Name state);
  bool isListed(const rt::Value& entry) const;
  bool isOver(const rt::Value& entry) const;
  bool isOwed(const rt::Value& entry) const;
  void forget(const rt::Value& data);
  void putAside(const rt::Value& entry);
  void bringBack(rt::Value entry) const;
  bool hasCostumeReward(std::string_view eventType) const;
  void save();

  const FeatureServices _services;
  std::map<std::string, Kind, std::less<>> _kinds;
  std::map<std::string, Instances, std::less<>> _eventsInstances;
  struct Older {
    rt::Value eventId, progress;
  };
  // By the type of event.
  std::map<std::string, Older, std::less<>> _older;
  // What the configs plan around that day.
  rt::Value::List _listed;
  int _day = 0;
  // The instances' `data` are these very objects.
  rt::Value _localEventsData = rt::Value::list();
  // What was kept of events that a start has found over, and when that was.
  rt::Value _aside = rt::Value::list();
  std::vector<rt::Value> _nukeData;
  Instances _withdrawn;
  bool _inited = false;
};

}  // namespace match
