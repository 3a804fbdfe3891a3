#pragma once

#include "runtime/controls/Button.h"
#include "runtime/stage/GlowFilter.h"
#include "runtime/stage/Stage.h"

namespace match {

// What a mouse does to the button that it is over: it grows by a tenth, glows, holds still, says what it is
// for when "tooltipsConfig" has a text for it, by its layout and name, and sends "hover_on". All of that ends
// with "hover_off", when the mouse leaves or the button is pressed.
class ButtonHover : public rt::Object {
 public:
  static constexpr std::string_view HOVER_ON = "hover_on", HOVER_OFF = "hover_off";

  // For all buttons, as long as the owner lives.
  static void watch(rt::Stage& stage, rt::Object& owner);

 private:
  void onTouch(rt::Event& event);
  void begin(rt::Button& button);
  void end();

  rt::Weak<rt::Button> _button;
  const rt::Ref<rt::GlowFilter> _glow = rt::make<rt::GlowFilter>();
  // What the button had on before.
  rt::Ref<rt::ColorFilter> _filter;
  bool _isHeld = false;
};

}  // namespace match
