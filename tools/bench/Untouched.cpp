// What the game costs while it lies on a table: as many pictures as are drawn then, in as little time as it
// takes.

#include <filesystem>

#include "Bench.h"
#include "app/NotificationType.h"
#include "features/start/Application.h"
#include "runtime/engine/Driver.h"

namespace bench {

void untouched() {
  const std::filesystem::path data = std::filesystem::temp_directory_path() / "velloran-bench-untouched";
  std::filesystem::remove_all(data);
  rt::Engine::Settings settings;
  settings.places.data = data.string();
  settings.isSimulated = true;
  rt::Engine engine(settings);
  auto app = rt::make<match::Application>(
      engine,
      match::Application::Options{.build = {.TUTORIAL_ENABLED = false, .CONSENT_ENABLED = false}, .seed = 5});
  rt::Driver driver(engine, app->singleton().bus());
  const auto rest = [&](const char* where) {
    constexpr int SECONDS = 20;
    const auto pass = [&](double seconds) {
      for (double time = 0; time < seconds; time += rt::Engine::RESTING_FRAME) {
        engine.frame(rt::Engine::RESTING_FRAME);
        engine.window->draw();
      }
    };
    driver.wait(5);
    pass(5);
    const double worked = processorSeconds();
    pass(SECONDS);
    say(std::string("untouched for a minute, of one processor (at most 3): ") + where,
        100 * (processorSeconds() - worked) / SECONDS, "%");
    say("  memory there, drivers and all (at most 150)", engine.system.device.memoryUsed() / 1e6, "MB");
  };
  rest("title");
  driver.step("tap _genericButton");
  rest("map");
  driver.step("send requestStartGame");
  driver.wait(1);
  driver.step("tap _playButton");
  rest("level");
  engine.end();
  app = nullptr;
  std::filesystem::remove_all(data);
}

}  // namespace bench
