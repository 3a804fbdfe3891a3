#include <GLES2/gl2.h>

#include <algorithm>
#include <vector>

#include "Bench.h"
#include "runtime/controls/List.h"
#include "runtime/render/Graphics.h"
#include "runtime/stage/Quad.h"
#include "runtime/system/window/Window.h"
#include "ui/scroll/ParallaxScrollView.h"

namespace bench {
namespace {

// The slowest frames but a few, in milliseconds.
double slow(std::vector<double> times) {
  std::sort(times.begin(), times.end());
  return times[times.size() * 95 / 100] * 1000;
}

struct Hall {
  rt::Clock clock;
  rt::Ref<rt::Stage> stage = rt::make<rt::Stage>(clock);
  rt::Ref<rt::Window> window = rt::make<rt::Window>(*stage, rt::Window::Settings{"bench", 640, 960, false});

  Hall() { clock.hold(); }

  // Throws what lies on the stage, again and again.
  void glide(const char* what) {
    rt::Painter painter;
    std::vector<double> times, ownWork;
    for (int frame = 0; frame < 600; ++frame) {
      const int step = frame % 60;
      clock.advance(1 / 60.0);
      const double start = now();
      if (step == 0) stage->touch(rt::TouchPhase::began, {320, 900});
      if (step > 0 && step < 6) stage->touch(rt::TouchPhase::moved, {320, 900 - step * 80.0});
      if (step == 6) stage->touch(rt::TouchPhase::ended, {320, 500});
      stage->enterFrame(1 / 60.0);
      rt::Control::validateAll(*stage);
      stage->drawFrame(painter);
      ownWork.push_back(now() - start);
      rt::Graphics::get().draw(painter.recording());
      glFinish();
      times.push_back(now() - start);
    }
    say(what, slow(times), "ms a frame (at most 16)");
    say("  of it, moving it and walking the tree", slow(ownWork), "ms a frame");
  }
};

}  // namespace

void scrolling() {
  {
    Hall hall;
    const auto list = rt::make<rt::List>();
    rt::Value rows = rt::Value::list();
    for (int i = 0; i < 1000; ++i) rows.push(rt::Value(i));
    list->setWidth(640);
    list->setHeight(960);
    list->setData(rows);
    hall.stage->addChild(list);
    hall.glide("a thrown list of 1,000 rows");
  }
  Hall hall;
  constexpr double LENGTH = 300000;
  const auto map = rt::make<match::ParallaxScrollView>(rt::Rect{0, 0, 640, 960});
  // An episode each, with as many things on it.
  for (double y = 0; y < LENGTH; y += 1500) {
    const auto episode = rt::make<rt::Container>();
    episode->setY(y);
    episode->addChild(rt::make<rt::Quad>(640.0, 1500.0, 0x6c4e8cu));
    for (int i = 0; i < 40; ++i) {
      const auto thing = rt::make<rt::Quad>(40.0, 40.0);
      thing->setPosition(i * 97 % 600, i * 36);
      episode->addChild(thing);
    }
    map->containerView().addChild(episode);
  }
  map->setContentSize({640, LENGTH});
  hall.stage->addChild(map);
  hall.glide("a thrown map of 200 episodes");
}

}  // namespace bench
