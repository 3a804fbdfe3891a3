#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "runtime/engine/Engine.h"

namespace rt {

// Plays a simulated engine like a patient player: a step a line, `#` begins a remark. Its clock begins on New
// Year 2026, whatever day it is; `velloran --day N` begins later.
//
//   wait 1.5             seconds pass
//   tap NAME             the object of that name must be seen, and nothing may lie above its centre
//   tap 320 480          in points of the stage
//   hover NAME           the mouse goes there, as with `tap`, and presses nothing
//   swipe 100 200 160 200
//   key BACK             in any spelling
//   type Hello there     into the field that has the focus
//   clock +86400         the device's time moves, the game's doesn't
//   send EVENT [DATA]    on the game's bus
//   shot FILE.png
//   tree FILE            everything on the stage as text; names stand in quotes
//   expect NAME          an object of that name is seen
//   hear KEY             a sound of that key plays; muted ones do, too
//   resize 1280 720      in pixels
//   quit
class Driver {
 public:
  Driver(Engine& engine, EventDispatcher& bus) : _engine(engine), _bus(bus) {}

  // False at the first step that can't be done; `error` then says which and why.
  bool run(std::string_view script, std::string_view name, std::string& error);
  // For tests: one step. Throws a std::runtime_error when it can't be done.
  void step(std::string_view line);
  void wait(double seconds);

  static std::string tree(const DisplayObject& root);

 private:
  using Words = std::vector<std::string>;

  DisplayObject& seen(const std::string& name) const;
  void tap(const Words& words);
  void touch(TouchPhase phase, Point point);
  void swipe(Point from, Point to);

  Engine& _engine;
  EventDispatcher& _bus;
  bool _hasQuit = false;
};

}  // namespace rt
