#pragma once

#include <string>

#include "controller/GameController.h"
#include "features/start/Application.h"
#include "runtime/engine/Driver.h"

namespace bench {

// The whole game on a clock that the measurement moves, for a player who knows it already. With a level it
// begins there, without one on the title.
struct PlayedGame {
  explicit PlayedGame(const std::string& level = {}, int seed = 5);
  ~PlayedGame();

  match::Board& board() const { return app->singleton().gameController()->board(); }
  // Until the player can make the first move, after the banner.
  void awaitMove();
  // The picture, as the screen gets it. False when it looked like the last one.
  bool draw();
  void show(double seconds) {
    engine.frame(seconds);
    draw();
  }
  // Whatever pops up by itself there is closed.
  void goToMap();

  std::string data;
  rt::Engine engine;
  rt::Ref<match::Application> app;
  rt::Driver driver;
};

}  // namespace bench
