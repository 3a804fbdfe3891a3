// What a player feels: the longest frame after each tap, swipe and popup, each after a minute of rest.

#include <GLES2/gl2.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <filesystem>
#include <stdexcept>
#include <string>
#include <thread>
#include <utility>

#include "Bench.h"
#include "app/NotificationType.h"
#include "features/level/GameMainScreen.h"
#include "features/lives/popups/OutOfLivesPopUp.h"
#include "features/screens/UIManager.h"
#include "features/start/Application.h"
#include "ui/popup/VSPopUpManager.h"

namespace bench {
namespace {

// Seconds of real time. play() rests six times, so one call takes more than six minutes.
constexpr double REST = 62;

rt::Engine::Settings windowOf(const std::string& data, int width, int height) {
  std::filesystem::remove_all(data);
  rt::Engine::Settings settings;
  settings.places.data = data;
  settings.window.width = width;
  settings.window.height = height;
  // Without vsync, frame() sets the pace by sleeping, and the wait for the screen doesn't count as
  // part of a frame.
  settings.window.hasVsync = false;
  return settings;
}

// In real time, as players have it.
class Sitting {
 public:
  Sitting(int width, int height)
      : _data(std::filesystem::temp_directory_path() / ("velloran-bench-" + std::to_string(getpid()))),
        _engine(windowOf(_data, width, height)),
        _app(rt::make<match::Application>(
            _engine, match::Application::Options{
                         .build = {.TUTORIAL_ENABLED = false, .CONSENT_ENABLED = false}, .seed = 5})) {}
  ~Sitting() {
    // The engine ends while the application still exists, and the folder goes after both.
    _engine.end();
    _app = nullptr;
    std::filesystem::remove_all(_data);
  }

  template <class Condition>
  void until(const Condition& isMet) {
    // The condition is tested before each frame, so one that is already met costs none. After 300
    // seconds of real time it throws, so a stuck game ends the measurement.
    for (const double start = now(); !isMet(); frame()) {
      if (now() - start > 300) throw std::runtime_error("the game doesn't go on");
    }
  }
  void wait(double seconds) {
    // The end is worked out once, when the lambda is made, and not at each test.
    until([this, end = now() + seconds] { return now() > end; });
  }
  // The frames since the last time.
  void sayLongest(const std::string& what, int goal) {
    say("longest frame " + what, 1000 * _longest, "ms", goal,
        "its thread worked for " + std::to_string(std::lround(1000 * _workInLongest)) +
            " ms of it, and else waited for the software that draws, or for the machine");
    // May come from another frame than the longest: with 40 ms of which 10 were work, and 25 ms of
    // which 20 were, the report says 40, 10 and 20.
    say("  most work of its thread in one", 1000 * _hardest, "ms");
  }
  // Begins a new stretch. sayLongest() leaves the figures standing, so without this an earlier
  // slow frame would count again.
  void forget() { _longest = _workInLongest = _hardest = 0; }

  bool has(const char* name) const { return _engine.stage->find(name); }
  void tap(const char* name) {
    // A finger is seen a moment before the button hears of it.
    touch(rt::TouchPhase::began, {5, 5});
    wait(0.1);
    touch(rt::TouchPhase::ended, {5, 5});
    handle([&] {
      // Sent straight to the named object, wherever it lies. It must be on the stage, so callers
      // ask has() first.
      dynamic_cast<rt::EventDispatcher&>(*_engine.stage->find(name)).dispatchEventWith("triggered", true);
    });
  }
  void swipe(double from, double to) {
    touch(rt::TouchPhase::began, {320, from});
    for (int step = 1; step <= 6; ++step) {
      frame();
      // Six even steps with a frame before each: from 300 to 700 that is about 67 pixels a step.
      touch(rt::TouchPhase::moved, {320, from + (to - from) * step / 6});
    }
    touch(rt::TouchPhase::ended, {320, to});
    // The frames after the finger lifts belong to the swipe too.
    wait(1.5);
  }
  void send(match::NotificationType::Name event) {
    handle([&] { _app->singleton().bus().dispatchEventWith(event); });
  }
  void goBack() {
    handle([&] { _engine.window->press("Back"); });
  }
  // What the game does at once belongs to the frame that shows it.
  template <class Handler>
  void handle(const Handler& handler) {
    const double start = now(), worked = threadSeconds();
    handler();
    // Added up, as several handlers can run before the next frame, which takes the sum and sets it
    // back to zero.
    _handled += now() - start, _handledWork += threadSeconds() - worked;
  }
  void closePopups() {
    for (double quiet = now(); now() - quiet < 3; frame()) {
      match::BaseGamePopup* popup = match::VSPopUpManager::getCurrentPopUp();
      // The loop's step still runs a frame, so time goes on while there is no popup. Three seconds
      // without one end the loop.
      if (!popup) continue;
      popup->closePopUp();
      quiet = now();
    }
  }
  bool hasBoard() const {
    const match::GameMainScreen* screen = _app->singleton().uiManager()->rootScreen()->gameScreen();
    return screen && screen->scoreElement();
  }

 private:
  void touch(rt::TouchPhase phase, rt::Point place) {
    handle([&] { _engine.stage->touch(phase, place); });
  }
  void frame() {
    const double start = now(), worked = threadSeconds();
    // The engine gets the real time since the last frame began, sleep included, so the game keeps
    // pace with the clock.
    _engine.frame(start - _last);
    // As a screen does. Off screen nobody waits for a picture, so that several pile up and one frame pays.
    glFinish();
    _last = start;
    // A handler of 12 ms and a frame of 10 ms count as 22 ms, which is what a player waits after a
    // tap.
    const double length = now() - start + std::exchange(_handled, 0),
                 work = threadSeconds() - worked + std::exchange(_handledWork, 0);
    if (length > _longest) _longest = length, _workInLongest = work;
    _hardest = std::max(_hardest, work);
    // Sleeps for what is left of the frame. After a frame that took too long the duration is
    // negative, and the sleep returns at once.
    std::this_thread::sleep_for(std::chrono::duration<double>(rt::Engine::FRAME - length));
  }

  std::string _data;
  rt::Engine _engine;
  rt::Ref<match::Application> _app;
  // These come after the application in the order of building, so the first frame isn't handed the
  // time that building it took.
  double _last = now(), _longest = 0, _workInLongest = 0, _hardest = 0, _handled = 0, _handledWork = 0;
};

// Plays through one sitting, where each stretch starts from what the one before left on the
// screen, so the order can't be changed freely. Most stretches go alike: rest, forget, act,
// report.
void play(int width, int height) {
  say("a game of so many pixels across", width, "");
  Sitting player(width, height);
  player.until([&] { return player.has("_genericButton"); });
  player.wait(REST);
  player.forget();
  player.tap("_genericButton");
  player.until([&] { return player.has("level_button_background"); });
  // The first two seconds of the map count as well, not just the moment it appears.
  player.wait(2);
  player.sayLongest("from the title to the map", 50);

  // Closed before the rest, so that no popup lies over the map when the swipe comes.
  player.closePopups();
  player.wait(REST);
  player.forget();
  player.swipe(300, 700);
  player.sayLongest("of the first swipe on the map", 33);
  player.wait(REST);
  player.forget();
  // Run through handle(), so that making the popup counts towards the frame that first shows it.
  player.handle(
      [] { rt::make<match::OutOfLivesPopUp>(match::OutOfLivesPopUp::Origin::MAP)->displayPopUp(); });
  player.wait(1.5);
  player.sayLongest("while a popup opens", 33);
  player.closePopups();
  player.wait(REST);
  player.forget();
  player.send(match::NotificationType::REQUEST_START_GAME);
  player.wait(1.5);
  player.sayLongest("while the level's popup opens", 33);

  player.forget();
  // A popup's buttons hear nothing at first, however long that takes on a busy machine.
  for (; !player.hasBoard(); player.wait(1)) {
    // Tried again each second until the board is there, and skipped once the button has left the
    // stage.
    if (player.has("_playButton")) player.tap("_playButton");
  }
  player.wait(6);
  player.swipe(500, 560);
  player.sayLongest("from the tap on play to the first swipe", 50);
  player.wait(REST);
  player.forget();
  player.swipe(500, 560);
  player.sayLongest("of a swipe in a level", 33);
  player.wait(REST);
  player.forget();
  player.goBack();
  player.wait(1.5);
  player.sayLongest("while a level asks whether to leave", 33);
}

}  // namespace

void smoothness() {
  play(640, 960);
}

void smoothnessOnLargePhone() {
  // More than twice the pixels of smoothness(): 1,316,640 against 614,400.
  play(780, 1688);
}

}  // namespace bench
