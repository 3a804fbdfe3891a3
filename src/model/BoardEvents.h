#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string_view>
#include <type_traits>
#include <vector>

#include "runtime/core/Object.h"

namespace match {

class GameObject;
class LevelRequirementDef;
class MatchCombo;

// The states of a turn. Every assignment sends CHANGE while the board still reports the state before.
enum class MoveType : uint8_t {
  NONE,
  SWAP,
  SWAP_BACK,
  SWAP_BLOCKED,
  FIRST_REDUCE,
  REDUCE,
  MERGE,
  MOVE_COMPLETE,
  SWAP_BOOSTER
};

// What is told on a board, in the order in which a move brings it about where there is one.
enum class BoardEventType : uint8_t {
  CHANGE,            // before every state of the turn, and at a reset
  RESET,             //
  MATCH,             // a match or combination is about to break: match
  EXPLODE,           // an object takes a hit: object
  MODIFIER_EXPLODE,  // what an object wore takes a hit: object
  REDUCE_STEP_COMPLETE,
  REDUCE_STEP_COMPLETE_TWO,
  MOVE_INCREMENT,      // a swap broke something and counts as a move
  MOVE_POST_COMPLETE,  // the board has settled
  VALID_MOVE_COMPLETE,
  VALID_MOVE_COMPLETE_MILK,
  VALID_MOVE_COMPLETE_SNAKE,
  VALID_MOVE_COMPLETE_CONVEYOR_BELT,
  VALID_MOVE_COMPLETE_LOWER_PRIORITY,
  VALID_MOVE_COMPLETE_FINISHED,
  MOVE_COMPLETE,       // all that follows a move is done
  ANIMATION_COMPLETE,  // the presenter has shown everything; the board has taken its step
  GAME_OVER,           // a candle burnt down
  NO_MOVE,
  SHUFFLING,  // number: 1 when no move was left
  SHUFFLE_COMPLETE,
  SHUFFLE_FAIL,
  SHUFFLE_ANIMATION_COMPLETE,
  MOVE,                     // the move counter or the limit changed
  SCORE_CHANGE,             //
  THRESHOLD_CHANGE,         // number: star scores reached
  COLLECTIBLE_COLLECTED,    //
  COLLECTIBLE_EATEN,        //
  COLLECT_GOAL,             // an object counted: object, goal
  PLUS_MOVES,               // object, number: moves
  ADDED_EXTRA_MOVE_POINTS,  // number: points
  FORCE_SHOW_OBJECT_SCORE,  // object, text, number: font size
  PVP_COLLECTION_COUNT_CHANGE,
  BONUS_DETONATE,
  BUTTON_ACTIVE,
  BUTTON_PRESSED,
  AI_FINISHED_ONE_GAME,  // Board::aiResult holds the figures
  COUNT
};

// The names that screens, tracking and tutorials know them by.
std::string_view toText(MoveType state);
std::string_view toText(BoardEventType type);
std::optional<BoardEventType> boardEventOf(std::string_view name);

struct BoardEvent {
  BoardEventType type;
  GameObject* object = nullptr;
  MatchCombo* match = nullptr;
  LevelRequirementDef* goal = nullptr;
  int number = 0;
  std::string_view text = {};
};

// The board's own events: as rt::EventDispatcher, but without names and values, since thousands go out in a
// level. Listeners are called at once, in order of registration; sends nest. One owner and member count once.
// A listener removed during a send is still called by it, one added is not; one whose owner was disposed is
// skipped.
class BoardEvents {
 public:
  BoardEvents();
  BoardEvents(const BoardEvents&) = delete;
  BoardEvents& operator=(const BoardEvents&) = delete;
  ~BoardEvents();

  // The member takes nothing or the event. Ends with its owner.
  template <auto Member, class Owner>
  void on(BoardEventType type, Owner& owner) {
    add(type, owner, &call<Member, Owner>);
  }
  template <auto Member, class Owner>
  void off(BoardEventType type, Owner& owner) {
    remove(type, owner, &call<Member, Owner>);
  }
  void send(const BoardEvent& event) {
    if (!_lists[static_cast<int>(event.type)].items.empty()) sendToListeners(event);
  }
  // On a copied board: `doubleOf` names who there stands for a listener of the other one, or nobody. They
  // hear the same, in the same order.
  void continueFrom(const BoardEvents& other, const std::function<rt::Object*(rt::Object&)>& doubleOf);
  bool has(BoardEventType type) const { return !_lists[static_cast<int>(type)].items.empty(); }

 private:
  using Call = void (*)(rt::Object& owner, const BoardEvent& event);
  struct Listener;
  struct List {
    std::vector<std::unique_ptr<Listener>> items;
    int sends = 0;
    bool stale = false;
  };

  template <auto Member, class Owner>
  static void call(rt::Object& owner, const BoardEvent& event) {
    if constexpr (std::is_invocable_v<decltype(Member), Owner&, const BoardEvent&>) {
      (static_cast<Owner&>(owner).*Member)(event);
    } else {
      (static_cast<Owner&>(owner).*Member)();
    }
  }

  void add(BoardEventType type, rt::Object& owner, Call call);
  void remove(BoardEventType type, const rt::Object& owner, Call call);
  void sendToListeners(const BoardEvent& event);
  static void tidy(List& list);

  List _lists[static_cast<int>(BoardEventType::COUNT)];
  uint32_t _removals = 0;
};

}  // namespace match
