// Timed events: when they begin and end, and what is left of them after a restart.

#include <gtest/gtest.h>

#include <set>

#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/events/AddRepetitiveEventsUtil.h"
#include "features/events/BaseEventManager.h"
#include "features/events/GeneralEventManager.h"
#include "features/events/LiveFeatures.h"
#include "support/RunningGame.h"
#include "support/TestFolder.h"
#include "support/Times.h"

namespace match {
namespace {

// Feeds hand-written event lists to a running game and checks which events wait, run, expire or
// stay saved as the clock moves and the game restarts. entry() makes one event with times in
// seconds since 1970, and Calendar puts a list into the streak reward config before it lets the
// game leave its title. Games opened one after another on the same folder continue each other's
// saved events. The rule for recurring events is called directly on lists, and the last test uses
// it to count what the shipped configs offer on each day.
rt::Value entry(double start, double end, int levelMustPass = 0,
                std::string_view type = "sombreroBonusEvent") {
  return rt::Value::object({{"eventType", type},
                            {"eventStartServerTime", start},
                            {"eventExpireServerTime", end},
                            {"levelMustPass", levelMustPass},
                            {"eventId", 10},
                            {"rewards", rt::Value::object({{"coins", 50}})}});
}

// Lets the tests call three members of the base class. Its event type must be the one that entry()
// uses by default, and its config the one that Calendar overwrites, or it would have no event to
// manage.
class Manager : public BaseEventManager {
 public:
  Manager(const FeatureServices& services, GeneralEventManager& events)
      : BaseEventManager(
            services, events,
            {"test", "sombreroBonusEvent", ModelManager::STREAK_REWARD_CONFIG, "test_", "shown", "id"}) {}
  using BaseEventManager::getScheduleTime;
  using BaseEventManager::rememberIntro;
  using BaseEventManager::wasIntroShown;
};

// The game waits on its title, so that the calendar can be written first.
struct Calendar {
  using Kind = GeneralEventManager::Kind;
  // The order matters: a kind is joined, the clock moved and the list written before the manager
  // is added, and only then does the tap on the title let the game go on.
  Calendar(const std::string& data, const rt::Value& list, int64_t later = 0, const Kind& kind = {})
      : run(data) {
    // A default Kind has an empty function here, so nothing is joined for it.
    if (kind.owes)
      events().join("sombreroBonusEvent", {[this](const rt::Value& entry) {
                                             return rt::make<EventInstance>(FeatureServices(run.singleton()),
                                                                            entry);
                                           },
                                           kind.owes});
    // The parameter hides the method of the same name, hence "this".
    this->later(later);
    ModelManager::instance()
        .getModel(ModelManager::STREAK_REWARD_CONFIG)
        ->setObjects(rt::Value::object({{"eventList", list}, {"nukeList", rt::Value::list()}}));
    manager = &run.singleton().features().add(rt::make<Manager>(FeatureServices(run.singleton()), events()));
    FeatureServices(run.singleton()).keep(*manager);
    run.play({"wait 1", "tap _genericButton", "wait 2"});
  }
  GeneralEventManager& events() const { return *run.singleton().features().find<GeneralEventManager>(); }
  // The states in the order in which the events are held, with a space between them.
  std::string states() const {
    std::string states;
    for (const auto& instance : events().getEventInstances("sombreroBonusEvent"))
      states += (states.empty() ? "" : " ") + instance->instanceState;
    return states;
  }
  // The clock counts milliseconds, which is why this needs 64 bits: 5475 days are 473040000000 of
  // them. The wait afterwards gives the game time to notice.
  void later(int64_t seconds) const {
    run.engine->clock.hold(run.engine->clock.epochMilliseconds() + seconds * 1000);
    run.driver->wait(1.5);
  }
  // Entries that are kept.
  int kept() const {
    const auto entries = events().persist("")["_localEventsData"].items();
    return static_cast<int>(std::count_if(entries.begin(), entries.end(), [](const rt::Value& entry) {
      return entry["eventType"].text() == "sombreroBonusEvent";
    }));
  }

  RunningGame run;
  // Not owned here: the features of the game hold it, so it is good as long as "run" is.
  Manager* manager;
};

// When tests begin, give or take the time that the game needs to start.
constexpr int NOW = 1767268800;

TEST(Calendar, RunsWhatIsDueAndGoesOnAfterARestart) {
  rt::TestFolder folder;
  // All four share one eventId, and their starts tell them apart; that is why "gated" begins a
  // second after "runs". It asks for level 500, far beyond this player.
  const rt::Value over = entry(NOW - DAY, NOW - HOUR), runs = entry(NOW - HOUR, NOW + DAY),
                  gated = entry(NOW - HOUR + 1, NOW + DAY, 500), ahead = entry(NOW + HOUR, NOW + DAY);
  {
    const Calendar game(folder.path(), rt::Value::list({over, runs, gated, ahead}));
    // Three states for four entries: "over" had ended before the game first saw it. "gated" waits
    // for its level and "ahead" for its hour.
    EXPECT_EQ(game.states(), "stateRunning stateWaiting stateWaiting");
    ASSERT_TRUE(game.manager->currentEventInstance());
    EXPECT_EQ(game.manager->getScheduleTime("test_on", "test"), -1);
    // The result is in milliseconds: twelve hours, half of the day that the event still has.
    EXPECT_NEAR(game.manager->getScheduleTime("test_12", "test") / 1000.0, DAY / 2, 60);
    EXPECT_FALSE(game.manager->wasIntroShown());
    game.manager->rememberIntro();
    game.manager->currentEventInstance()->data.set("count", 3);
    // Writing into the data is not enough; this event announces the change, and the next start
    // expects to read the 3 again.
    game.manager->currentEventInstance()->dispatchEventWith(EventInstance::EVENT_TYPE_LOCAL_DATA_UPDATE);
    // The key is made of type and start time, and events that wait are not among the active ones.
    EXPECT_EQ(game.events().getAllActiveEventInstances(),
              std::vector<std::string>{rt::join("event_id:sombreroBonusEvent_", NOW - HOUR)});
  }
  {
    const Calendar game(folder.path(), rt::Value::list({over, runs, gated, ahead}));
    EventInstance* instance = game.manager->currentEventInstance();
    ASSERT_TRUE(instance);
    EXPECT_EQ(instance->data["count"].integer(), 3);
    EXPECT_TRUE(game.manager->wasIntroShown());
    // Frees the manager for another event, though this one would have run for almost a day more.
    game.events().completeEvent(*instance);
    // The next one begins.
    game.later(HOUR + 5);
    game.manager->updateManager();
    EXPECT_EQ(game.manager->currentEventInstance()->eventStartServerTime, NOW + HOUR);
    // The intro is remembered for one event, so the next one may introduce itself again.
    EXPECT_FALSE(game.manager->wasIntroShown());
  }
  // Nobody plans them any more, and one of them still has a prize.
  Calendar::Kind kind{{}, [](const rt::Value& entry) { return entry["count"].integer() == 3; }};
  // Two days on, the remaining entries are past their end and the list is empty. Only the entry
  // whose count is 3 is owed something, so it alone is kept, although it was completed.
  const Calendar game(folder.path(), rt::Value::list(), 2 * DAY, kind);
  EXPECT_EQ(game.kept(), 1);
  EXPECT_EQ(game.events().getEventInstances("sombreroBonusEvent").size(), 1u);
}

// Seconds since 1970 have more than 31 bits then.
TEST(Calendar, GoesOnAfter2038) {
  rt::TestFolder folder;
  // THEN is 2240308800, above 2147483647, the largest 32-bit int; a double holds it exactly.
  constexpr double LATER = 5475.0 * DAY, THEN = NOW + LATER;
  const rt::Value list = rt::Value::list({entry(THEN - HOUR, THEN + HOUR), entry(THEN + HOUR, THEN + DAY)});
  {
    const Calendar game(folder.path(), list, LATER);
    EXPECT_EQ(game.states(), "stateRunning stateWaiting");
    game.manager->rememberIntro();
    EXPECT_TRUE(game.manager->wasIntroShown());
    // One step reaches THEN + HOUR, which is both the end of the first event and the start of the
    // second.
    game.later(HOUR);
    EXPECT_EQ(game.states(), "stateExpire stateRunning");
    game.manager->updateManager();
    EXPECT_EQ(game.manager->currentEventInstance()->eventStartServerTime, THEN + HOUR);
  }
  const Calendar game(folder.path(), list, LATER + HOUR + 60);
  // The passed event is remembered by its start time, so this number too must survive saving in
  // full.
  EXPECT_EQ(game.manager->passedEventIndex(), THEN - HOUR);
  EXPECT_NEAR(game.manager->getTimeLeft(), DAY - HOUR, 120);
}

TEST(Calendar, RecursAsItsLastTwoOccurrencesDid) {
  constexpr int S = NOW;
  const auto collection = [](int start, const char* colour) {
    rt::Value event = entry(start, start + 3 * DAY, 0, "collectionEvent");
    event.set("gameObjectType", colour);
    return event;
  };
  // The two given starts lie 7 days apart, and so do the added ones. On day 8 the round from day 7
  // is running and suffices; on day 12 it is over, so the one from day 14 comes too. Day 5474 is
  // 782 rounds after the red one, which makes its id 10 + 782 = 792.
  const struct {
    double now;
    std::vector<std::tuple<int, std::string, int>> added;  // start in days, colour, id
  } cases[] = {{S + 8 * DAY, {{7, "blue", 11}}},
               {S + 12 * DAY, {{7, "blue", 11}, {14, "green", 12}}},
               {S + 1 * DAY, {{0, "red", 10}}},
               {S + 5475.0 * DAY, {{5474, "green", 792}}}};
  for (const auto& [now, added] : cases) {
    rt::Value list = rt::Value::list({collection(S - 7 * DAY, "pink"), collection(S, "red")});
    AddRepetitiveEventsUtil::addRepetitiveEvents(list, now);
    std::vector<std::tuple<int, std::string, int>> found;
    // The first two entries are the given ones; what was added follows them.
    for (size_t i = 2; i < list.size(); ++i)
      found.emplace_back(static_cast<int>((list[i]["eventStartServerTime"].number() - S) / DAY),
                         list[i]["gameObjectType"].text(), list[i]["eventId"].integer());
    EXPECT_EQ(found, added) << now;
  }
  // Starts that go back would never end.
  rt::Value list = rt::Value::list({collection(S, "red"), collection(S - DAY, "red")});
  // The distance between the two starts is minus one day here, and the list must come back
  // unchanged.
  AddRepetitiveEventsUtil::addRepetitiveEvents(list, S);
  EXPECT_EQ(list.size(), 2u);
}

// Two rounds of what ships, without the competitions: those come from the server.
TEST(CalendarThatShips, HasSomethingForNearlyEveryDayAndNeverTooMuch) {
  rt::TestFolder folder;
  const RunningGame game(folder.path());
  const ModelManager& models = ModelManager::instance();
  // The count begins 49 days before the first start in this config.
  const double firstDay =
      models.data(ModelManager::GRULOK_V2_CONFIG)["eventList"][0]["eventStartServerTime"].number() - 49 * DAY;
  const auto countAt = [&](double now, int level) {
    // A set of types, so that two entries of one type that overlap count once.
    std::set<std::string> running;
    for (const ModelManager::Name config :
         {ModelManager::COLLECTION_EVENT_CONFIG, ModelManager::STREAK_REWARD_CONFIG,
          ModelManager::LEVEL_PROGRESSION_EVENT_CONFIG, ModelManager::MARIACHI_CONFIG,
          ModelManager::WANTED_BANDITOS_CONFIG, ModelManager::PINATA_PARTY_CONFIG,
          ModelManager::EPIC_FIESTA_CONFIG, ModelManager::FTW_EVENT_CONFIG, ModelManager::GRULOK_V2_CONFIG}) {
      // The recurring events are appended to the list itself, so each count works on its own copy
      // and leaves the models as they are.
      rt::Value list = models.data(config)["eventList"].clone();
      AddRepetitiveEventsUtil::addRepetitiveEvents(list, now);
      for (const rt::Value& event : list.items()) {
        const bool runs =
            event["eventStartServerTime"].number() <= now && now < event["eventExpireServerTime"].number();
        // The level has to be passed, not just reached: an event that asks for 30 runs from level
        // 31 on.
        if (runs && level > event["levelMustPass"].integer()) running.insert(event["eventType"].text());
      }
    }
    return running.size();
  };
  // Each pair is a level and the number of days, out of 56, that may have nothing for it.
  for (const auto& [level, mostEmpty] : {std::pair{20, 4}, {31, 2}, {51, 2}, {106, 4}}) {
    int empty = 0;
    for (int day = 0; day < 56; ++day) {
      // Looks at the middle of the day, away from changes at its edges.
      const size_t count = countAt(firstDay + (day + 0.5) * DAY, level);
      empty += count == 0;
      EXPECT_LE(count, 3u) << "level " << level << ", day " << day;
    }
    EXPECT_LE(empty, mostEmpty) << "level " << level;
  }
}

}  // namespace
}  // namespace match
