/*
 * Replaces a level's animations with bookkeeping on a simulated clock. Requests from the board
 * raise a flag or store an ending, and `settle` works these off before it runs the next timed
 * call. The clock jumps straight to the time of that call, so nothing really waits. Each finished
 * round is reported to the board, which may raise new requests and so keep the loop going.
 */
#include "model/InstantPresenter.h"

#include <algorithm>
#include <memory>

#include "app/NotificationType.h"
#include "model/Board.h"
#include "model/GameObject.h"
#include "model/MatchManager.h"

namespace match {
namespace {

constexpr double STAR_FLIGHT = 0.7;

}  // namespace

// A call waiting for its time on the simulated clock. `order` decides between equal times, so that
// calls due together run in the order they were asked for.
struct InstantPresenter::Later : rt::Tie {
  double due = 0;
  uint64_t order = 0;
  Call call;

  // Stays in line and does nothing when its turn comes.
  void ownerEnded() override { call = nullptr; }
};

// Both are defined here, where `Later` is complete, because the header only declares it and the
// vector of unique pointers must be able to delete it.
InstantPresenter::InstantPresenter() = default;
InstantPresenter::~InstantPresenter() = default;

void InstantPresenter::setBoard(Board* board) {
  BoardPresenter::setBoard(board);
  if (!board) return;
  board->bus().on<&InstantPresenter::onGlazeBurst>(NotificationType::GLAZE_BURST, *this);
  board->bus().on<&InstantPresenter::onBeforeFailGame>(NotificationType::BEFORE_FAIL_GAME, *this);
  board->events.on<&InstantPresenter::onShuffling>(BoardEventType::SHUFFLING, *this);
}

void InstantPresenter::settle() {
  do {
    while (_requested) showQueue();
  } while (runNextCall());
}

void InstantPresenter::showQueue() {
  _showing = true;
  while (_requested) {
    _requested = false;
    // The swap keeps the list being walked apart from the one that `explode` fills, so a break set
    // off by a dispose waits for the next pass and does not upset this loop.
    std::swap(_broken, _leaving);
    for (rt::Ref<GameObject>& piece : _leaving) piece->dispose();
    _leaving.clear();
    _endings.markAllSeen();
    while (const auto done = _endings.takeNext()) {
      if (*done) (*done)();
      // What that asked for has its place among the others.
      _endings.markAllSeen();
    }
  }
  _endings.restart();
  // Cleared before the board is told, so that `isComplete` no longer counts this round as running
  // when the board asks.
  _showing = false;
  if (_board) _board->animationComplete();
}

// Runs the earliest waiting call: of calls due at 1.3 and 0.7 the second goes first and sets the
// clock to 0.7. False means that none was left.
bool InstantPresenter::runNextCall() {
  if (_later.empty()) return false;
  auto next = std::min_element(_later.begin(), _later.end(), [](const auto& a, const auto& b) {
    return a->due != b->due ? a->due < b->due : a->order < b->order;
  });
  // Taken out of the list before it runs, since the call may add others and so invalidate the
  // iterator.
  std::unique_ptr<Later> later = std::move(*next);
  _later.erase(next);
  // The clock never runs backwards, even if a call was due before the present time.
  _now = std::max(_now, later->due);
  // It may end its own owner, who would take it away in the middle.
  if (const Call call = std::move(later->call)) call();
  return true;
}

void InstantPresenter::explode(GameObject& piece) {
  _requested = true;
  // Only a piece that has used up its hits is kept for disposal; one with hits left just asks for
  // another round.
  if (piece.explodeCount >= piece.explodeNum) _broken.emplace_back(&piece);
}

void InstantPresenter::play(GameObject& piece, AnimationType type, GameObject*, Call done, double seconds) {
  wait(seconds > 0 ? seconds : usualSeconds(type), piece, std::move(done));
}

void InstantPresenter::wait(double seconds, GameObject& piece, Call done) {
  _requested = true;
  _endings.add(piece, seconds, std::move(done));
}

void InstantPresenter::delayedCall(double seconds, rt::Object& owner, Call call) {
  // A call for an owner that is already disposed is dropped, not queued.
  if (owner.isDisposed()) return;
  auto later = std::make_unique<Later>();
  later->due = _now + seconds;
  later->order = ++_order;
  later->call = std::move(call);
  later->tieTo(owner);
  _later.push_back(std::move(later));
}

void InstantPresenter::flyStar(GameObject&, Call landed) {
  if (_board) delayedCall(STAR_FLIGHT, *_board, std::move(landed));
}

// Drops waiting endings and timed calls without running them. The clock and the order counter go
// on from where they are.
void InstantPresenter::boardReset() {
  _requested = false;
  _broken.clear();
  _endings.clear();
  _later.clear();
}

void InstantPresenter::levelLoaded() {
  // Even with no delay the call waits for `settle`, so the code that reports the loaded level
  // returns before play begins.
  delayedCall(0, *_board, [this] {
    _board->bus().dispatchEventWith(NotificationType::DISPATCH_PREGAME_BONUS);
    _board->start();
  });
}

void InstantPresenter::onGlazeBurst() {
  delayedCall(0, *_board,
              [this] { _board->bus().dispatchEventWith(NotificationType::END_GAME_BONUS_START); });
}

void InstantPresenter::onBeforeFailGame() {
  delayedCall(0, *_board, [this] {
    // Somebody may have gone on.
    if (!_board->rules().playing()) _board->bus().dispatchEventWith(NotificationType::FAIL_GAME);
  });
}

void InstantPresenter::onShuffling() {
  _board->registerShuffleAnimationCompleteCallback();
  delayedCall(0, *_board, [this] {
    // Lowered before the two events go out, so that their listeners find the shuffle over.
    _board->shuffling = false;
    _board->bus().dispatchEventWith(NotificationType::SHUFFLE_ANIMATION_COMPLETE);
    _board->send(BoardEventType::SHUFFLE_ANIMATION_COMPLETE);
  });
}

}  // namespace match
