#pragma once

#include <string>

#include "runtime/engine/Engine.h"
#include "runtime/stage/Quad.h"
#include "runtime/text/TextField.h"

namespace match {

// How well the game runs, over everything else: pictures a second, memory in megabytes, and calls to the
// graphics card for each picture. There is one at most on a stage.
class StatsDisplay : public rt::Container {
 public:
  // None while it's hidden.
  static StatsDisplay* of(const rt::Engine& engine);
  // "left", "center" or "right", and "top", "center" or "bottom".
  static void show(rt::Engine& engine, std::string_view horizontalAlign = "left",
                   std::string_view verticalAlign = "top", int scale = 1);
  static void hide(const rt::Engine& engine);
  static void toggle(rt::Engine& engine);
  // The next of its nine places, and the next of three sizes. Nothing while it's hidden.
  static void moveOn(rt::Engine& engine);
  static void grow(rt::Engine& engine);

  explicit StatsDisplay(rt::Engine& engine);
  // "left-top"
  std::string alignment() const { return _horizontal + "-" + _vertical; }
  int size() const { return _size; }
  void draw(rt::Painter& painter) override;

 protected:
  void onCreated() override;

 private:
  void onEnterFrame(rt::Event& event);
  void place();

  rt::Engine& _engine;
  const rt::Ref<rt::Quad> _paper = rt::make<rt::Quad>(72, 42, 0u);
  const rt::Ref<rt::TextField> _text = rt::make<rt::TextField>(68.0, 42.0);
  std::string _horizontal, _vertical;
  int _size = 1, _frames = 0, _calls = 0;
  double _seconds = 0;
};

}  // namespace match
