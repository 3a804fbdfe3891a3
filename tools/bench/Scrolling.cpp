/*
 * Throws a long list and then the game's map with made-up touches, and reports the slow frames of
 * each. One routine does the touching and the timing for both. Its callers hand it one function
 * that moves the scene and one that draws it, so that the two can be timed apart. Both drawing
 * functions wait for OpenGL to finish, so the times include the pixels.
 */
#include <GLES2/gl2.h>

#include <algorithm>
#include <vector>

#include "Bench.h"
#include "PlayedGame.h"
#include "runtime/controls/List.h"
#include "runtime/render/Graphics.h"
#include "runtime/system/window/Window.h"

namespace bench {
namespace {

// The slowest frames but a few, in milliseconds.
double slow(std::vector<double> times) {
  std::sort(times.begin(), times.end());
  // Of 600 frames this is index 570, which leaves out the 29 slowest.
  return times[times.size() * 95 / 100] * 1000;
}

// Throws what lies on the stage, five times up and five times down.
template <class Move, class Draw>
void glide(const char* what, rt::Stage& stage, const Move& move, const Draw& draw) {
  constexpr int FRAMES = 600;
  std::vector<double> times, ownWork;
  const double before = processorSeconds();
  for (int frame = 0; frame < FRAMES; ++frame) {
    // A throw takes 60 frames: the finger comes down at 0, moves from 1 to 5, lifts at 6, and the
    // rest is left to the glide.
    const int step = frame % 60;
    // The first five throws go from 800 up to 400, the other five from 300 down to 700.
    const double from = frame < FRAMES / 2 ? 800 : 300, way = frame < FRAMES / 2 ? -80 : 80;
    const double start = now();
    if (step == 0) stage.touch(rt::TouchPhase::began, {320, from});
    if (step > 0 && step < 6) stage.touch(rt::TouchPhase::moved, {320, from + step * way});
    // Lifts where the last move ended, five steps on, so that lifting adds no movement.
    if (step == 6) stage.touch(rt::TouchPhase::ended, {320, from + 5 * way});
    move();
    ownWork.push_back(now() - start);
    draw();
    times.push_back(now() - start);
  }
  say(what, slow(times), "ms a frame (at most 16)");
  say("  of it, moving it", slow(ownWork), "ms a frame");
  // An average over the frames, unlike the two figures above, and it counts the process's other
  // threads too.
  say("  processor time, drivers and all", 1000 * (processorSeconds() - before) / FRAMES, "ms a frame");
}

void throwList() {
  rt::Clock clock;
  clock.hold();
  const auto stage = rt::make<rt::Stage>(clock);
  const auto window = rt::make<rt::Window>(*stage, rt::Window::Settings{"bench", 640, 960, false});
  const auto list = rt::make<rt::List>();
  rt::Value rows = rt::Value::list();
  for (int i = 0; i < 1000; ++i) rows.push(rt::Value(i));
  list->setWidth(640);
  list->setHeight(960);
  list->setData(rows);
  stage->addChild(list);
  const auto move = [&] {
    clock.advance(FRAME);
    stage->enterFrame(FRAME);
    // Called here, so that its cost counts as moving and not as drawing.
    rt::Control::validateAll(*stage);
  };
  glide("a thrown list of 1,000 rows", *stage, move, [&] {
    window->draw();
    glFinish();
  });
}

void throwMap() {
  PlayedGame game("5_3");
  // The level has to be running before the map is asked for, as goToMap() doesn't wait for the
  // start.
  game.awaitMove();
  game.goToMap();
  glide(
      "the thrown map", *game.engine.stage, [&] { game.engine.frame(FRAME); }, [&] { game.draw(); });
}

}  // namespace

void scrolling() {
  throwList();
  throwMap();
}

}  // namespace bench
