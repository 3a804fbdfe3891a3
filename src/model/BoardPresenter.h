#pragma once

#include <functional>
#include <string_view>

#include "model/types/AnimationType.h"
#include "model/types/GameObjectType.h"
#include "runtime/core/Object.h"

namespace match {

class Board;
class GameObject;
class MatchCombo;
struct DropPath;

// Shows what the rules do, and tells them when it has been seen. The board changes at once; its next step
// waits until everything on the queue has been shown. There are two makes: one with pictures,
// and InstantPresenter.
//
// Both give the same game for the same seed, so a call back never comes inside the request that it belongs
// to, and the calls of one step come in the order in which the rules say that they end, however long each
// really takes to be seen.
class BoardPresenter {
 public:
  using Call = std::function<void()>;

  virtual ~BoardPresenter() = default;

  // Whom to tell: the presenter calls the board's `animationComplete` each time that its queue has run empty.
  virtual void setBoard(Board* board) { _board = board; }
  Board* board() const { return _board; }

  // The queue. Each of these keeps the turn waiting.
  virtual bool isComplete() const = 0;
  // Nothing to show, but the turn is to take its next step.
  virtual void queueEmpty() = 0;
  // Slides to a cell, from wherever the piece is seen now.
  virtual void addPosition(GameObject& piece, int x, int y) = 0;
  // Falls; called while the piece still stands on its old cell. `distance` counts the pieces that came before
  // it out of the same spawner.
  virtual void fall(GameObject& piece, const DropPath& path, int distance) = 0;
  // Took a hit. Without hits left it is seen to go and is then disposed.
  virtual void explode(GameObject& piece) = 0;
  // Anything else. `done` is where the piece finishes its rule; `other` is whom it flies to or turns into; 0
  // seconds stand for the usual time.
  virtual void play(GameObject& piece, AnimationType type, GameObject* other = nullptr, Call done = {},
                    double seconds = 0) = 0;
  // Nothing to see, but the rule goes on only then.
  virtual void wait(double seconds, GameObject& piece, Call done) = 0;
  // What the piece wears took a hit, or its last one.
  virtual void breakModifier(GameObject&, GameObjectType, bool /*isLast*/) { queueEmpty(); }
  // The swipe that these two took part in was refused; either may be none.
  virtual void refuse(GameObject*, GameObject*) { queueEmpty(); }
  virtual bool colorSplashersComplete() const { return true; }
  // Shows all that is waiting before it returns, where that can be done.
  virtual void settle() {}

  // Beside the queue: the turn doesn't wait for these.
  // A call on the game's own time, which stands still in a pause; it ends with its owner.
  virtual void delayedCall(double seconds, rt::Object& owner, Call call) = 0;
  // A star flies from the head-up display to a piece, 0.7 s in all.
  virtual void flyStar(GameObject& piece, Call landed) = 0;
  virtual void playSound(std::string_view) {}
  virtual void playVoice(std::string_view) {}
  virtual void shine(GameObject&, double /*delay*/ = 0) {}
  virtual void wiggle(GameObject&) {}
  // A named effect on a piece, such as "smokeExplodeEffect" or "rainbowEffect".
  virtual void playEffect(GameObject&, std::string_view) {}
  // The piece leaves the board over an edge; another side of it comes back in.
  virtual void slideOut(GameObject&, int /*x*/, int /*y*/) {}
  // A companion hops to a piece and lands on it. One that isn't there lets a star fly.
  virtual void hop(std::string_view /*who*/, GameObject& piece, Call landed) {
    flyStar(piece, std::move(landed));
  }
  virtual void hint(GameObject&, GameObject&) {}
  virtual void showMatchScore(const MatchCombo&, int /*points*/) {}
  virtual void showObjectScore(GameObject&, std::string_view /*text*/, int /*fontSize*/) {}

  // What stands on the board.
  virtual void added(GameObject&) {}
  virtual void removed(GameObject&) {}
  // Its look changed: hits, countdown, direction, colour.
  virtual void changed(GameObject&) {}
  virtual void boardBuilt() {}
  virtual void boardReset() {}
  // Everything is in place: show what the level is about, then begin it.
  virtual void levelLoaded() {}

 protected:
  Board* _board = nullptr;
};

}  // namespace match
