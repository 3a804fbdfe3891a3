#pragma once

#include "runtime/core/Value.h"
#include "runtime/engine/Engine.h"
#include "runtime/stage/Container.h"

namespace match::popup {

struct PopupEvent {
  static constexpr std::string_view FINISHED = "__ORVO__FINISHED__", ERROR = "__ORVO__ERROR__";
};
// A button was pressed; the data have its "id", or null.
struct ButtonEvent {
  static constexpr std::string_view CLICK = "__ORVO__CLICK__";
};
// A countdown has come to its end.
struct TimerEvent {
  static constexpr std::string_view COMPLETE = "__ORVO__COMPLETE";
};

// A part that its description has made. After `init` it says once that it can be shown, or that it can't,
// perhaps before `init` returns.
class DynamicContent : public rt::Container {
 public:
  DynamicContent(rt::Value data, rt::Engine& engine) : _data(std::move(data)), _engine(engine) {}
  virtual void init() = 0;

 protected:
  void finish() { dispatchEventWith(PopupEvent::FINISHED); }
  void fail() { dispatchEventWith(PopupEvent::ERROR); }
  double number(const char* key) const;
  // Of the description; nothing else reads a place.
  void place() { setPosition(number("x"), number("y")); }
  // Whatever it shows fills its box.
  void fit(rt::DisplayObject& content) const;

  // Shared with whoever wrote it: countdowns go on in there.
  rt::Value _data;
  rt::Engine& _engine;
};

}  // namespace match::popup
