#include "runtime/engine/Engine.h"

#include <chrono>
#include <memory>
#include <stdexcept>
#include <thread>

#include "runtime/controls/Control.h"
#include "runtime/core/Failure.h"
#include "runtime/core/Memory.h"
#include "runtime/sound/SoundSystem.h"
#include "runtime/system/Http.h"
#include "runtime/system/Launch.h"

namespace rt {
namespace {

// Somebody who looks on needs fewer pictures than somebody who plays, and who is elsewhere hardly any.
constexpr double idleFrameTime = 1 / 30.0, quietFrameTime = 1 / 15.0, awayFrameTime = 1 / 10.0;
constexpr double idleAfter = 8, quietAfter = 30, restingAfter = 60;

double frameTimeAfter(double quiet) {
  if (quiet > restingAfter) return Engine::RESTING_FRAME;
  return quiet > quietAfter ? quietFrameTime : quiet > idleAfter ? idleFrameTime : 0;
}

void sleepFor(double seconds) {
  if (seconds > 0) std::this_thread::sleep_for(std::chrono::duration<double>(seconds));
}

}  // namespace

Engine::Engine(const Settings& settings)
    : system(settings.name, settings.places),
      sounds(std::make_unique<SoundSystem>(clock)),
      stage(make<Stage>(clock)),
      _isSimulated(settings.isSimulated) {
  returnLargeBlocks();
  if (_isSimulated) clock.hold();
  Window::Settings shown = settings.window;
  if (_isSimulated) shown.hasVsync = false;
  window = make<Window>(*stage, shown);
  // Whoever starts the game once more looks for this one.
  system.launch.on(Launch::INVOKED, *window, [this](Event&) { window->comeForward(); });
}

Engine::~Engine() {
  plain.killEverything();
  stage->dispose();
  window->dispose();
}

template <class Step>
void Engine::guarded(const char* name, const Step& step) {
  // A handler may end the very object that it belongs to.
  Object::Linger linger;
  Failure::guard(name, step);
}

bool Engine::frame(double seconds) {
  if (_isSimulated) {
    clock.advance(seconds);
    // Whatever was asked of the disk is there in the next frame, so that every run is the same.
    system.content.finish();
    system.data.finish();
    // Servers live in real time: as long as one is asked, the clock doesn't run ahead of it.
    system.http.wait(seconds);
  }
  bool goesOn = true;
  guarded("input", [&] { goesOn = window->poll(); });
  guarded("a timer", [&] { timers.update(); });
  guarded("an answer", [&] { system.update(); });
  guarded("a sound", [&] { sounds->update(); });
  guarded("a frame event", [&] { stage->enterFrame(seconds); });
  const double step = std::min(seconds, longestStep);
  guarded("the frame clock", [&] { frames.advance(step); });
  guarded("a tween", [&] { plain.update(step); });
  guarded("a control", [&] { Control::validateAll(*stage); });
  bool hasDrawn = false;
  if (!_isSimulated) {
    guarded("drawing", [&] { hasDrawn = window->draw(); });
    waitForNextFrame(hasDrawn);
  }
  return goesOn && !system.launch.isEnding();
}

// The screen sets the pace, and the clock when the picture stays as it was.
void Engine::waitForNextFrame(bool hasDrawn) {
  if (!hasDrawn) sleepFor(FRAME - (clock.seconds() - _frameStart));
}

int Engine::run() {
  double last = clock.seconds();
  stir();
  Object ear;
  for (const char* input : {"touch", "keyDown"}) stage->on(input, ear, [this](Event&) { stir(); });
  do {
    _frameStart = clock.seconds();
    const double passed = _frameStart - last;
    last = _frameStart;
    if (!frame(passed)) break;
    double wanted = frameTimeAfter(clock.seconds() - _stirred);
    if (!window->isActive()) wanted = awayFrameTime;
    const double rest = wanted - (clock.seconds() - _frameStart);
    _hasRested = rest > 0;
    sleepFor(rest);
  } while (true);
  return end();
}

int Engine::end() {
  window->close();
  guarded("ending", [&] { window->poll(); });
  system.data.finish();
  return system.launch.exitCode();
}

}  // namespace rt
