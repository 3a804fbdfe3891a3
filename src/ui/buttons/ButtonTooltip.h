#pragma once

#include <functional>
#include <string>

#include "runtime/stage/Container.h"

namespace match {

// Says in a small bubble what a thing is for. It stands over the thing, or below where there is no room, and
// goes by itself or with the next touch. There is one at a time.
class ButtonTooltip : public rt::Container {
 public:
  using Text = std::function<std::string()>;

  // A won level is celebrated, so a mouse is told nothing.
  static inline std::function<bool()> isCelebrating;

  static void show(rt::DisplayObject& button, std::string text);
  static void hide();
  static bool isFor(const rt::DisplayObject& button);
  // For a mouse that has come over the button.
  static void point(rt::DisplayObject& button, std::string text);
  // Shows it to those who have a mouse as soon as that is over the button.
  static void join(rt::DisplayObject& button, Text text);

  ButtonTooltip(rt::DisplayObject& button, std::string text) : _button(&button), _text(std::move(text)) {}

 protected:
  void onCreated() override;

 private:
  void onTouch(rt::Event& event);
  void leave();

  rt::Weak<rt::DisplayObject> _button;
  const std::string _text;
};

}  // namespace match
