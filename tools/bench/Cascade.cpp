// The game itself at its busiest: two rainbows clear a full board, bombs go off, everything falls.

#include <GLES2/gl2.h>

#include <algorithm>
#include <array>
#include <filesystem>
#include <vector>

#include "Bench.h"
#include "controller/GameController.h"
#include "features/start/Application.h"
#include "logic/ObjectBreakerUtil.h"
#include "model/MatchManager.h"
#include "runtime/render/Graphics.h"

namespace bench {
namespace {

using match::GameObjectType;

struct Times {
  std::vector<double> all;
  void add(double seconds) { all.push_back(seconds * 1000); }
  double share(double part) {
    std::sort(all.begin(), all.end());
    return all.empty() ? 0 : all[static_cast<size_t>(part * static_cast<double>(all.size() - 1))];
  }
};

void say(const std::string& what, Times& times) {
  bench::say(what + ", half of the frames", times.share(0.5), "ms");
  bench::say(what + ", 99 of 100", times.share(0.99), "ms");
  bench::say(what + ", the slowest", times.share(1), "ms");
}

}  // namespace

void cascade() {
  rt::Engine::Settings settings;
  const std::filesystem::path data = std::filesystem::temp_directory_path() / "velloran-bench";
  settings.places.data = data.string();
  settings.isSimulated = true;
  rt::Engine engine(settings);
  auto app = rt::make<match::Application>(
      engine, match::Application::Options{.build = {.CONSENT_ENABLED = false}, .level = "1_14", .seed = 5});
  while (!app->game().inited()) engine.frame(1 / 60.0);
  match::Board& board = app->singleton().gameController()->board();

  rt::Painter painter;
  Times steps, pictures, whole;
  auto frame = [&](bool counts) {
    const double start = now();
    engine.frame(1 / 60.0);
    const double moved = now();
    engine.stage->drawFrame(painter);
    rt::Graphics::get().draw(painter.recording());
    glFinish();
    const double end = now();
    if (!counts) return;
    steps.add(moved - start);
    pictures.add(end - moved);
    whole.add(end - start);
  };
  auto rest = [&](bool counts) {
    for (int i = 0; i < 1500 && !board.interactable(); ++i) frame(counts);
  };
  rest(false);

  constexpr std::array<GameObjectType, 2> pairs[] = {
      {GameObjectType::RAINBOW, GameObjectType::RAINBOW},
      {GameObjectType::BOMB_BREAKER, GameObjectType::BOMB_BREAKER},
      {GameObjectType::RAINBOW, GameObjectType::ROW_BREAKER},
      {GameObjectType::BOMB_BREAKER, GameObjectType::X_BREAKER},
      {GameObjectType::RAINBOW, GameObjectType::CANDY_BUTTERFLY},
      {GameObjectType::ROW_BREAKER, GameObjectType::BOMB_BREAKER},
  };
  for (const auto& pair : pairs) {
    if (!board.interactable()) break;
    const int x = board.width() / 2, y = board.height() / 2;
    for (int i = 0; i < 2; ++i)
      match::ObjectBreakerUtil::morphObjectTo(board.getObject(x + i, y),
                                              std::array{pair[static_cast<size_t>(i)]});
    for (int i = 0; i < 30; ++i) frame(false);
    board.swipeObject(*board.getObject(x, y), *board.getObject(x + 1, y), match::Direction::E);
    frame(true);
    rest(true);
  }
  say("a full board in a cascade: the game's own share", steps);
  say("  its picture", pictures);
  say("  both (at most 16)", whole);
  engine.end();
  app = nullptr;
}

}  // namespace bench
