/*
 * Starts the whole game in a data folder of its own and moves it on by simulated time. The
 * constructor waits for the start-up. A caller that wants the board calls awaitMove() first, since
 * board() needs a game controller.
 */
#include "PlayedGame.h"

#include <GLES2/gl2.h>
#include <unistd.h>

#include <filesystem>

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "model/MatchManager.h"
#include "ui/popup/VSPopUpManager.h"

namespace bench {
namespace {

rt::Engine::Settings settingsFor(const std::string& data) {
  // Emptied before the engine starts, so that no save of an earlier run with the same process
  // number is taken up.
  std::filesystem::remove_all(data);
  rt::Engine::Settings settings;
  settings.places.data = data;
  settings.isSimulated = true;
  return settings;
}

}  // namespace

PlayedGame::PlayedGame(const std::string& level, int seed)
    : data(std::filesystem::temp_directory_path() / ("velloran-bench-" + std::to_string(getpid()))),
      engine(settingsFor(data)),
      app(rt::make<match::Application>(
          engine,
          match::Application::Options{
              .build = {.TUTORIAL_ENABLED = false, .CONSENT_ENABLED = false}, .level = level, .seed = seed})),
      driver(engine, app->singleton().bus()) {
  // Gives the start-up at most ten seconds of game time and goes on even if that wasn't enough.
  for (int i = 0; i < 100 && !app->game().startupComplete(); ++i) driver.wait(0.1);
  match::GameConfig::DAILY_REWARDS_ENABLED = match::GameConfig::HARD_WAGER_ENABLED = false;
}

PlayedGame::~PlayedGame() {
  // The engine ends while the application still exists, and the folder goes after both.
  engine.end();
  app = nullptr;
  std::filesystem::remove_all(data);
}

void PlayedGame::awaitMove() {
  // The controller is tested first, because board() goes through it.
  for (int i = 0; i < 300 && !(app->singleton().gameController() && board().level()); ++i) driver.wait(0.1);
  driver.wait(8);
  for (int i = 0; i < 300 && !board().interactable(); ++i) driver.wait(0.1);
}

bool PlayedGame::draw() {
  const bool isNew = engine.window->draw();
  // Waits until the picture is really drawn, so that a caller's time includes it.
  glFinish();
  return isNew;
}

void PlayedGame::goToMap() {
  app->singleton().bus().dispatchEventWith(match::NotificationType::SHOW_MAIN_MAP);
  for (int quiet = 0; quiet < 5; ++quiet) {
    driver.wait(1);
    while (match::BaseGamePopup* popup = match::VSPopUpManager::getCurrentPopUp()) {
      popup->closePopUp();
      driver.wait(1);
      // Starts the count again, so the method returns after five seconds in a row without a popup.
      // The wait after closing is the first of them.
      quiet = 0;
    }
  }
}

}  // namespace bench
