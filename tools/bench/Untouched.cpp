// What the game costs while it lies on a table: as many pictures as are drawn then, in as little time as it
// takes.

#include "Bench.h"
#include "PlayedGame.h"

namespace bench {

void untouched() {
  PlayedGame game;
  const auto rest = [&](const std::string& where) {
    constexpr int SECONDS = 20;
    const auto pass = [&](double seconds) {
      for (double time = 0; time < seconds; time += rt::Engine::RESTING_FRAME)
        game.show(rt::Engine::RESTING_FRAME);
    };
    game.driver.wait(5);
    pass(5);
    const double worked = processorSeconds();
    pass(SECONDS);
    say("untouched for a minute, of one processor (at most 3): " + where,
        100 * (processorSeconds() - worked) / SECONDS, "%");
  };
  rest("title");
  game.driver.step("tap _genericButton");
  rest("map");
  game.driver.step("send requestStartGame");
  game.driver.wait(1);
  game.driver.step("tap _playButton");
  rest("level");
}

}  // namespace bench
