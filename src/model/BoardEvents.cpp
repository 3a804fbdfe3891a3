/*
 * Keeps one list of listeners for each event type and calls them in order of registration, even
 * while listeners are added, removed or disposed in the middle of a send. Removal only stamps a
 * listener with a rising number; a send compares that stamp with the number at its own start to
 * decide whether to call it. Each list counts the sends walking it, and stamped listeners are
 * erased when that count is back at zero. The tables at the top translate states and event types
 * to text, and event types back again.
 */
#include "model/BoardEvents.h"

#include <algorithm>
#include <memory>

namespace match {
namespace {

// Real removal numbers begin at 1, because the counter is raised before it is read, so 0 is free
// to mean still registered.
constexpr uint32_t STAYS = 0;

// Indexed by the value of MoveType, so the order must follow the enum.
constexpr std::string_view STATES[] = {"",       "swap",  "swap_back",     "swap_blocked", "first_reduce",
                                       "reduce", "merge", "move_complete", "swap_booster"};

// Indexed by the value of BoardEventType. The assertion below checks the number of names, not
// their order.
constexpr std::string_view NAMES[] = {"change",
                                      "reset",
                                      "match",
                                      "explode",
                                      "modifierExplode",
                                      "reduceStepComplete",
                                      "reduceStepCompleteTwo",
                                      "moveIncrement",
                                      "movePostComplete",
                                      "validMoveComplete",
                                      "validMoveCompleteMilk",
                                      "validMoveCompleteSnake",
                                      "validMoveCompleteConveyorBelt",
                                      "validMoveCompleteLowerPriority",
                                      "validMoveCompleteFinished",
                                      "moveComplete",
                                      "complete",
                                      "gameOver",
                                      "noMove",
                                      "shuffling",
                                      "shuffleComplete",
                                      "shuffleFail",
                                      "shuffleAnimationComplete",
                                      "move",
                                      "scoreChange",
                                      "thresholdChange",
                                      "collectibleCollected",
                                      "collectibleEaten",
                                      "collectGoal",
                                      "plusMoves",
                                      "addedExtraMovePoints",
                                      "forceShowObjectScore",
                                      "pvpCollectionCountChange",
                                      "bonus_detonate",
                                      "buttonActive",
                                      "buttonPressed",
                                      "aiFinishedOneGame"};
static_assert(std::size(NAMES) == static_cast<size_t>(BoardEventType::COUNT));

}  // namespace

std::string_view toText(MoveType state) {
  return STATES[static_cast<int>(state)];
}

std::string_view toText(BoardEventType type) {
  return NAMES[static_cast<int>(type)];
}

// The position found is the enum value: "match" stands at index 2, which is MATCH. An unknown name
// gives nullopt.
std::optional<BoardEventType> boardEventOf(std::string_view name) {
  const auto* found = std::find(std::begin(NAMES), std::end(NAMES), name);
  if (found == std::end(NAMES)) return std::nullopt;
  return static_cast<BoardEventType>(found - std::begin(NAMES));
}

struct BoardEvents::Listener : rt::Tie {
  Listener(BoardEvents& events, List& list, rt::Object& owner, Call call)
      : events(events), list(list), by(&owner), call(call) {
    tieTo(owner);
  }

  // The stamp alone would let a send under way still call this listener, so the flag is needed to
  // bar a disposed owner at once.
  void ownerEnded() override {
    ownerGone = true;
    leave();
  }
  // Sends that are under way still see it; it goes when the last of them has ended.
  void leave() {
    removedAt = ++events._removals;
    list.stale = true;
    // With no send under way this destroys the listener itself, so nothing may touch its members
    // afterwards.
    if (list.sends == 0) tidy(list);
  }

  BoardEvents& events;
  List& list;
  rt::Object* by;
  Call call;
  uint32_t removedAt = STAYS;
  bool ownerGone = false;
};

BoardEvents::BoardEvents() = default;
BoardEvents::~BoardEvents() = default;

// A listener that was removed but not yet erased doesn't count as a duplicate; registering again
// during a send makes a new entry at the end.
void BoardEvents::add(BoardEventType type, rt::Object& owner, Call call) {
  if (owner.isDisposed()) return;
  List& list = _lists[static_cast<int>(type)];
  for (const auto& listener : list.items) {
    if (listener->by == &owner && listener->call == call && listener->removedAt == STAYS) return;
  }
  list.items.push_back(std::make_unique<Listener>(*this, list, owner, call));
}

void BoardEvents::remove(BoardEventType type, const rt::Object& owner, Call call) {
  for (const auto& listener : _lists[static_cast<int>(type)].items) {
    if (listener->by != &owner || listener->call != call || listener->removedAt != STAYS) continue;
    // Untied first, so that the owner's end can't reach a listener that is already gone.
    listener->untie();
    listener->leave();
    // The list may just have been tidied, so the loop must not go on.
    return;
  }
}

void BoardEvents::continueFrom(const BoardEvents& other,
                               const std::function<rt::Object*(rt::Object&)>& doubleOf) {
  for (int type = 0; type < static_cast<int>(BoardEventType::COUNT); ++type) {
    for (const auto& listener : other._lists[type].items) {
      if (listener->removedAt != STAYS || listener->ownerGone) continue;
      rt::Object* owner = doubleOf(*listener->by);
      if (!owner) continue;
      // Some listen from the beginning, but not yet in their place.
      remove(static_cast<BoardEventType>(type), *owner, listener->call);
      add(static_cast<BoardEventType>(type), *owner, listener->call);
    }
  }
}

void BoardEvents::sendToListeners(const BoardEvent& event) {
  List& list = _lists[static_cast<int>(event.type)];
  const uint32_t start = _removals;
  // Also when a listener throws.
  struct Sending {
    explicit Sending(List& walked) : list(walked) { ++list.sends; }
    ~Sending() {
      if (--list.sends == 0 && list.stale) tidy(list);
    }
    List& list;
  } sending(list);
  // The count is fixed beforehand, which leaves out listeners added meanwhile. Access goes by
  // index because such an addition can move the vector's storage.
  for (size_t i = 0, count = list.items.size(); i < count; ++i) {
    Listener& listener = *list.items[i];
    // If a send starts at 4 and a listener is then removed with number 5, this send still calls
    // it, while a nested send starting at 5 skips it.
    if (listener.ownerGone || (listener.removedAt != STAYS && listener.removedAt <= start)) continue;
    // Holds the owner while its member runs, even if the call drops other references to it.
    rt::Ref<rt::Object> keep(listener.by);
    listener.call(*listener.by, event);
  }
}

// Runs only when no send walks the list, since erasing would shift the indexes.
void BoardEvents::tidy(List& list) {
  list.stale = false;
  std::erase_if(list.items, [](const auto& listener) { return listener->removedAt != STAYS; });
}

}  // namespace match
