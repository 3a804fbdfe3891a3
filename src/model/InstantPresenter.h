#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "model/BoardPresenter.h"
#include "model/RuleEndings.h"
#include "runtime/core/Object.h"

namespace match {

// Plays a level without pictures. It answers every request as soon as the running step has returned, and does
// what the in-level screen does: begins a loaded level, starts the end bonus, ends a shuffle, and gives up
// when the moves are gone.
class InstantPresenter : public rt::Object, public BoardPresenter {
 public:
  InstantPresenter();
  ~InstantPresenter() override;

  // Lets everything happen that is waiting, until the board rests.
  void settle() override;
  // Of the game's own time, which passes only where somebody waits for it.
  double seconds() const { return _now; }

  void setBoard(Board* board) override;
  bool isComplete() const override { return !_requested && !_showing; }
  void queueEmpty() override { _requested = true; }
  void addPosition(GameObject&, int, int) override { _requested = true; }
  void fall(GameObject&, const DropPath&, int) override { _requested = true; }
  void explode(GameObject& piece) override;
  void play(GameObject& piece, AnimationType type, GameObject* other, Call done, double seconds) override;
  void wait(double seconds, GameObject& piece, Call done) override;
  void delayedCall(double seconds, rt::Object& owner, Call call) override;
  void flyStar(GameObject& piece, Call landed) override;
  void boardReset() override;
  void levelLoaded() override;

 private:
  struct Later;

  void showQueue();
  bool runNextCall();
  void onGlazeBurst();
  void onBeforeFailGame();
  void onShuffling();

  bool _requested = false;
  bool _showing = false;
  std::vector<rt::Ref<GameObject>> _broken, _leaving;
  RuleEndings _endings;
  std::vector<std::unique_ptr<Later>> _later;
  double _now = 0;
  uint64_t _order = 0;
};

}  // namespace match
