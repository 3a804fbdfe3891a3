#pragma once

#include <memory>
#include <string>

#include "runtime/core/Clock.h"
#include "runtime/core/Timers.h"
#include "runtime/motion/FrameClock.h"
#include "runtime/motion/Tweens.h"
#include "runtime/stage/Stage.h"
#include "runtime/system/System.h"
#include "runtime/system/window/Window.h"

namespace rt {

class SoundSystem;

// Everything that a running game stands on, and the order in which a frame uses it: input, due calls and
// answers from outside, the stage's "enterFrame", the frame clock, tweens, controls that have changed, the
// picture. An error in one step is reported, and the others go on.
class Engine {
 public:
  struct Settings {
    std::string name = "velloran";
    System::Places places;
    Window::Settings window;
    // Time passes only in `frame(seconds)`, as fast as the caller likes.
    bool isSimulated = false;
  };

  // In seconds, for as long as somebody plays.
  static constexpr double FRAME = 1 / 60.0;
  // Nobody has touched the game for a while, and may not even look.
  static constexpr double RESTING_FRAME = 1 / 5.0;

  // Throws a std::runtime_error when there is nothing to draw on.
  explicit Engine(const Settings& settings);
  Engine(const Engine&) = delete;
  Engine& operator=(const Engine&) = delete;
  ~Engine();

  // Until the player or the game ends it; the exit code.
  int run();
  // One frame; false once the game is to end. A simulated one draws only when somebody wants a picture.
  bool frame(double seconds);
  // Something goes on that the player follows. A few seconds after the last call, and the last touch, fewer
  // pictures a second are enough.
  void stir() { _stirred = clock.seconds(); }
  // Before this frame the engine has waited by itself, so how long it took says nothing about the machine.
  bool hasRested() const { return _hasRested; }
  // Sends "exiting", so that everyone saves, and waits for the disk. `run` does so by itself. The exit code.
  int end();

  Clock clock;
  Timers timers{clock};
  FrameClock frames;
  Tweens plain;
  // What a pause of the game holds.
  Tweens pausable{&plain};
  System system;
  const std::unique_ptr<SoundSystem> sounds;
  Ref<Stage> stage;
  Ref<Window> window;

 private:
  template <class Step>
  void guarded(const char* name, const Step& step);
  void waitForNextFrame(bool hasDrawn);

  bool _isSimulated, _hasRested = false;
  double _frameStart = 0, _stirred = 0;
};

}  // namespace rt
