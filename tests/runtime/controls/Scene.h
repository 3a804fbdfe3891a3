#pragma once

#include <initializer_list>
#include <string>
#include <utility>
#include <vector>

#include "runtime/controls/Control.h"
#include "runtime/motion/Tweens.h"
#include "runtime/stage/Quad.h"
#include "runtime/stage/Stage.h"

// Writes down what its listeners hear.
struct Diary : rt::Object {
  std::string text;

  void follow(rt::EventDispatcher& object, std::string name, std::initializer_list<const char*> events) {
    for (const char* event : events) {
      object.on(event, *this, [this, name, event](rt::Event&) { text += name + "." + event + " "; });
    }
  }
  std::string take() { return std::exchange(text, {}); }
};

// A stage of 640 x 960 whose time passes only in `frame`.
struct Scene {
  rt::Clock clock;
  Diary diary;
  rt::Ref<rt::Stage> stage = rt::make<rt::Stage>(clock);
  rt::Tweens tweens;

  Scene() { clock.hold(); }

  void frame(double seconds = 1 / 60.0) {
    clock.advance(seconds);
    stage->enterFrame(seconds);
    tweens.update(seconds);
    rt::Control::validateAll(*stage);
  }
  // The finger goes down at the first point, moves over the others and leaves at the last one, slowly.
  void swipe(const std::vector<rt::Point>& way, bool isCancelled = false) {
    stage->touch(rt::TouchPhase::began, way.front());
    for (size_t i = 1; i + 1 < way.size(); ++i) stage->touch(rt::TouchPhase::moved, way[i]);
    clock.advance(0.5);
    if (isCancelled) {
      stage->cancelTouch();
    } else {
      stage->touch(rt::TouchPhase::ended, way.back());
    }
  }
  void tap(rt::Point point) { swipe({point, point}); }
};
