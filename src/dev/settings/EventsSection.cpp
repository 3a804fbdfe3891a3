/*
 * Builds the settings rows that start, finish, expire and reset the timed events, and that edit
 * their progress. Most events get a common block from addFamily, and their own add function puts
 * further fields around it. Getters and presses look up the current event instance each time they
 * run, because it may be missing or may change after the rows are built. The managers are held by
 * reference, so they must outlive the table. The order of the calls in eventsRows is the order of
 * the rows on the screen.
 */
#include <algorithm>

#include "config/GameConfig.h"
#include "dev/settings/Sections.h"
#include "features/collection/CollectionEventManager.h"
#include "features/events/GeneralEventManager.h"
#include "features/events/LiveFeatures.h"
#include "features/fiesta/EpicFiestaManager.h"
#include "features/hunt/WantedBanditosEventManager.h"
#include "features/pinata/PinataPartyEventManager.h"
#include "features/profile/User.h"
#include "features/progression/LevelProgressionEventManager.h"
#include "features/streak/StreakManager.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

using Rows = FieldTable::Rows;

// Stands for no particular goal in the list of choices; it is never passed on to the event itself.
constexpr std::string_view ANY_GOAL = "none";

rt::Value listOf(std::initializer_list<std::string_view> names) {
  rt::Value list = rt::Value::list();
  for (const std::string_view name : names) list.push(name);
  return list;
}

// What every event can be told. `start` is how this one begins, `reset` how it begins again.
void addFamily(Rows& rows, std::string name, BaseEventManager& event, TableField::Press start,
               TableField::Press reset = {}, TableField::Press complete = {}) {
  // An empty press means the ordinary cheat of the base class. This has to be settled before the
  // presses are moved into the buttons below.
  if (!reset) reset = [&event] { event.cheatResetEvent(); };
  if (!complete) complete = [&event] { event.cheatCompleteEvent(); };
  // A function instead of a fixed text, so that the index is read anew whenever the note asks. The
  // name moves into it, because the parameter is gone by then.
  rows.push_back({TableField::note([name = std::move(name), &event]() -> rt::Value {
    return rt::join(name, ": ", event.passedEventIndex());
  })});
  rows.push_back({TableField::button("Start", std::move(start)),
                  TableField::button("Complete", std::move(complete)),
                  TableField::button("Expire", [&event] { event.cheatExpireEvent(); }),
                  TableField::button("Reset", std::move(reset))});
}

void addChests(Rows& rows, LevelProgressionEventManager& chests) {
  addFamily(rows, "Level Progression Event", chests, [&chests] { chests.cheatStartEvent(); });
  rows.push_back({TableField::number(
      "Level Progression",
      [&chests]() -> rt::Value {
        // Without a running event the field shows 0, and what is typed into it is dropped.
        const LevelProgressionEventInstance* event = chests.currentEventInstance();
        return event ? event->levelCount : 0;
      },
      [&chests](const rt::Value& levels) {
        LevelProgressionEventInstance* event = chests.currentEventInstance();
        if (!event) return;
        // The count is kept in the member and again under "levelCount" in the data. Both must be
        // set together, or they would disagree.
        event->levelCount = levels.integer();
        event->data.set("levelCount", event->levelCount);
      })});
}

void addFiesta(Rows& rows, EpicFiestaManager& fiesta) {
  addFamily(rows, "Epic Fiesta Event", fiesta, [&fiesta] { fiesta.cheatStartEvent(); });
  rows.push_back({TableField::number(
      "Fiesta level", [&fiesta]() -> rt::Value { return fiesta.currentLevel(); },
      [&fiesta](const rt::Value& level) {
        // Zero and negative levels are ignored, and the fiesta keeps the level it has.
        if (level.integer() > 0) fiesta.setCurrentLevel(level.integer());
      })});
}

void addCollection(Rows& rows, CollectionEventManager& collection) {
  // Shared by the start button and the choice of goal. The goal is read at the press, so it must
  // be chosen before the start; changing it later doesn't touch a running event.
  const rt::Value typed = rt::Value::object({{"goal", ANY_GOAL}});
  addFamily(rows, "Collection Event", collection, [&collection, typed] {
    // The feature is switched on first, so that the event starts with it enabled.
    GameConfig::COLLECTION_EVENT_ENABLED = true;
    const std::string& goal = typed["goal"].text();
    // With "red" the event gets an object whose gameObjectType is "red"; with "none" it gets an
    // empty value.
    collection.cheatStartEvent(goal == ANY_GOAL ? rt::Value()
                                                : rt::Value::object({{"gameObjectType", goal}}));
  });
  rows.push_back({TableField::choice(
      "Goal (for start)", listOf({ANY_GOAL, "butter", "red", "blue", "green", "yellow", "orange", "purple"}),
      TableField::from(typed, "goal"), TableField::into(typed, "goal"))});
  rows.push_back({TableField::number(
      "Collected",
      [&collection]() -> rt::Value {
        const CollectionEventInstance* event = collection.currentEventInstance();
        return event ? event->amountCollected : 0;
      },
      [&collection](const rt::Value& amount) {
        CollectionEventInstance* event = collection.currentEventInstance();
        if (!event) return;
        // Held to the amount that the event asks for: if that is 50, a typed 80 becomes 50. As
        // with the chests, member and data are written together.
        event->amountCollected = std::min(amount.integer(), event->amountToCollect);
        event->data.set("amountCollected", event->amountCollected);
      })});
}

void addStreak(Rows& rows, StreakManager& streak, Singleton& game) {
  // The streak belongs to the user, not to the event, so the field works without a running event.
  User& user = *game.user();
  rows.push_back({TableField::number(
      "Streak Event Progression", [&user]() -> rt::Value { return user.currentStreak(); },
      [&user](const rt::Value& wins) { user.setCurrentStreak(wins.integer()); })});
  addFamily(
      rows, "Streak Event", streak,
      [&streak, &user] {
        // A start clears the user's wins first, so that the event begins from none. The reset
        // passed below does only this and takes the place of cheatResetEvent.
        user.resetStreak();
        GameConfig::STREAKS_ENABLED = true;
        streak.cheatStartEvent();
      },
      [&user] { user.resetStreak(); });
  rows.push_back({TableField::button("Activate Scratch",
                                     [&streak] {
                                       // Set before init, so that the manager sets itself up with
                                       // the flag on.
                                       GameConfig::SCRATCH_A_LOSS_STREAK_ENABLED = true;
                                       streak.init();
                                     }),
                  TableField::button("Reset Scratch", [&game] { game.questions().refillStreakRetries(); })});
}

void addPinata(Rows& rows, PinataPartyEventManager& pinata) {
  // Common to the typed amount and the fill button. The new amount comes from a function, because
  // filling needs the instance to know its target, and the instance is looked up only at the
  // press.
  const auto use = [&pinata](const std::function<int(const PinataPartyInstance&)>& amount) {
    PinataPartyInstance* event = pinata.currentEventInstance();
    if (!event) return;
    // Has to come before amountUsed is overwritten: going from 4 to 10 leaves 4 in amountChange
    // and 10 in amountUsed.
    event->amountChange = event->amountUsed;
    event->amountUsed = amount(*event);
    // Its popup comes again with the map.
    event->shown.set("event_on", false);
  };
  // Uses the event's whole target. It serves both as the Complete button of the common block and
  // as Fill Pinata, so the two do the same.
  const auto fill = [use] { use([](const PinataPartyInstance& event) { return event.amountToUse; }); };
  addFamily(
      rows, "Pinata Party Event", pinata,
      [&pinata] {
        GameConfig::PINATA_PARTY_EVENT_ENABLED = true;
        pinata.cheatStartEvent();
      },
      {}, fill);
  rows.push_back({TableField::number(
                      "Boosters used",
                      [&pinata]() -> rt::Value {
                        const PinataPartyInstance* event = pinata.currentEventInstance();
                        return event ? event->amountUsed : 0;
                      },
                      [use](const rt::Value& amount) {
                        // Holding amount by reference is enough, since use calls the function
                        // before it returns.
                        use([&](const PinataPartyInstance&) { return amount.integer(); });
                      }),
                  TableField::button("Fill Pinata", fill)});
}

// Has its own buttons instead of the common block, because this event ends in one of two ways, won
// or lost, and each is set directly as a state.
void addHunt(Rows& rows, WantedBanditosEventManager& hunt) {
  using Hunt = WantedBanditosEventInstance;
  rows.push_back({TableField::note("Wanted Banditos Event")});
  rows.push_back({TableField::button("Start", [&hunt] { hunt.cheatStartEvent(); }),
                  TableField::button("Expire", [&hunt] { hunt.cheatExpireEvent(); }),
                  TableField::button("Win", [&hunt] { hunt.cheatSetState(Hunt::WON); }),
                  TableField::button("Lose", [&hunt] { hunt.cheatSetState(Hunt::LOST); })});
  rows.push_back({TableField::choice(
                      "Bandit", listOf({"chato", "cuchillo", "plomo"}),
                      [&hunt]() -> rt::Value {
                        // Without an event the fields show "chato" and 0, and changes to them have
                        // no effect.
                        const Hunt* event = hunt.currentEventInstance();
                        return event ? event->currentBandito() : "chato";
                      },
                      [&hunt](const rt::Value& who) {
                        if (Hunt* event = hunt.currentEventInstance()) event->setCurrentBandito(who.text());
                      }),
                  TableField::number(
                      "His level",
                      [&hunt]() -> rt::Value {
                        const Hunt* event = hunt.currentEventInstance();
                        return event ? event->banditosLevelToWin() : 0;
                      },
                      [&hunt](const rt::Value& level) {
                        if (Hunt* event = hunt.currentEventInstance())
                          event->setBanditosLevelToWin(level.integer());
                      })});
}

}  // namespace

// A started event shows on the map once that is built anew.
FieldTable::Rows eventsRows(Singleton& game) {
  LiveFeatures& features = game.features();
  // The rows keep references to the managers found here, so each of them must be registered before
  // the table is built.
  auto& chests = *features.find<LevelProgressionEventManager>();
  auto& fiesta = *features.find<EpicFiestaManager>();
  auto& collection = *features.find<CollectionEventManager>();
  auto& streak = *features.find<StreakManager>();
  // The lambda owns its list of pointers, so it stays usable after this function returns. It sets
  // the counters of these four managers back to 0.
  const auto resetCounters = [all = std::vector<BaseEventManager*>{&chests, &fiesta, &collection, &streak}] {
    for (BaseEventManager* event : all) event->updatePassedEventIndex(0, true);
  };
  Rows rows{{TableField::button("Reset Event Counter", resetCounters),
             TableField::button("Reset Local Event Data", [&features] {
               // The local data is cleared before the managers are updated, so that the update
               // already works without it.
               features.find<GeneralEventManager>()->cheatResetEventLocalData();
               features.updateManagers();
             })}};
  addChests(rows, chests);
  addFiesta(rows, fiesta);
  addCollection(rows, collection);
  addStreak(rows, streak, game);
  addPinata(rows, *features.find<PinataPartyEventManager>());
  addHunt(rows, *features.find<WantedBanditosEventManager>());
  // The offers are built elsewhere and are placed after all the events.
  const Rows offers = offerRows(game);
  rows.insert(rows.end(), offers.begin(), offers.end());
  return rows;
}

}  // namespace match
