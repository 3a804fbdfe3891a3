// The way from the icon to the first level, in real time, and what the game then needs.

#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <stdexcept>

#include "Bench.h"
#include "app/NotificationType.h"
#include "features/level/GameMainScreen.h"
#include "features/screens/UIManager.h"
#include "features/start/Application.h"

namespace bench {
namespace {

// In seconds, like now(). It counts from the start that until is given, not from the latest frame,
// so it limits the whole wait.
constexpr double PATIENCE = 100;

// Milliseconds.
template <class Condition>
double until(rt::Engine& engine, double start, const Condition& isMet) {
  // Each frame is given the real time since the one before, so the game keeps pace with the clock
  // however slowly it draws.
  double last = now();
  while (!isMet()) {
    const double time = now();
    engine.frame(time - last);
    last = time;
    if (time - start > PATIENCE) throw std::runtime_error("the game doesn't start");
  }
  return 1000 * (now() - start);
}

}  // namespace

void start() {
  const std::filesystem::path data =
      std::filesystem::temp_directory_path() / ("velloran-bench-" + std::to_string(getpid()));
  // The process number keeps runs apart, and clearing the folder first means that the game begins
  // without a saved player.
  std::filesystem::remove_all(data);
  rt::Engine::Settings settings;
  settings.places.data = data.string();
  // Read before the engine exists, so that building it and the application counts towards the
  // title's time.
  const double begin = now();
  rt::Engine engine(settings);
  double picture = 0;
  engine.stage->once("enterFrame", *engine.stage, [&](rt::Event&) { picture = 1000 * (now() - begin); });
  auto app = rt::make<match::Application>(
      engine, match::Application::Options{.build = {.CONSENT_ENABLED = false}, .seed = 5});
  const match::Singleton& singleton = app->singleton();
  const auto find = [&](const char* name) { return engine.stage->find(name); };
  const auto tap = [&](const char* name) {
    // The name must already be on the stage, as the result of find is used unchecked. The cast
    // throws if the object can't dispatch events.
    dynamic_cast<rt::EventDispatcher&>(*find(name)).dispatchEventWith("triggered", true);
    return now();
  };
  const auto wait = [&](double seconds) {
    const double start = now();
    // The condition is simply the clock, while until goes on drawing frames. PATIENCE holds here
    // too, so a wait must stay below 100 seconds.
    until(engine, start, [&] { return now() - start > seconds; });
  };
  say("the first picture comes after", picture, "ms", 300,
      "OpenGL starts, and where it's software, compiles what draws it");
  say("the title lets the player go on after (at most 1000)",
      until(engine, begin, [&] { return find("_genericButton"); }), "ms");
  sayMemory("on the title");
  const double left = tap("_genericButton");
  say("from the tap to the map", until(engine, left, [&] { return find("level_button_background"); }), "ms");
  // Until pictures that nobody has needed for a minute rest.
  wait(62);
  sayMemory("on the map");
  // A finger comes down a moment before.
  const rt::Point place = {settings.window.width / 2.0, settings.window.height / 2.0};
  engine.stage->touch(rt::TouchPhase::began, place);
  wait(0.1);
  engine.stage->touch(rt::TouchPhase::ended, place + rt::Point{40, 0});
  singleton.bus().dispatchEventWith(match::NotificationType::REQUEST_START_GAME);
  double longest = 0;
  // A second of the game, however long that takes here.
  for (int frame = 0; frame < 60; ++frame) {
    const double start = now();
    engine.frame(1 / 60.0);
    // The slowest frame counts, not the mean: 59 frames of 5 ms and one of 80 ms give 80.
    longest = std::max(longest, 1000 * (now() - start));
  }
  say("the longest frame while a popup opens", longest, "ms");
  const auto hasBoard = [&] {
    // There is no game screen before a level opens, and the screen can be there before its score
    // element, so both are asked for.
    const match::GameMainScreen* screen = singleton.uiManager()->rootScreen()->gameScreen();
    return screen && screen->scoreElement();
  };
  const double wished = tap("_playButton");
  say("from the tap on play to the board (at most 500)", until(engine, wished, hasBoard), "ms");
  wait(20);
  sayMemory("with a level in play");
  const double worked = processorSeconds();
  wait(5);
  // Processor time over real time: 0.6 seconds of work in these 5 come out as 12 %.
  say("a level in play takes of one processor", 100 * (processorSeconds() - worked) / 5, "%");
  engine.end();
  app = nullptr;
  std::filesystem::remove_all(data);
}

}  // namespace bench
