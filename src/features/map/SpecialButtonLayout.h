#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "ui/BaseUiElement.h"

namespace match {

// Lies over a level's button and shows that there is something special about it. The layout has a picture of
// the button, "_button", light around it, "_fx", and its own motions.
class SpecialButtonLayout : public BaseUiElement {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // Begins all motions of the layout; the call comes so many seconds later.
  void startAnimation(std::function<void()> endCallback = {}, double delay = 0);
  rt::DisplayObject& button() const { return *_button; }

 protected:
  SpecialButtonLayout(std::string_view layout, bool fxOn) : _layoutOfButton(layout), _fxOn(fxOn) {}
  void onCreated() override;
  void showFx(bool isShown);

  rt::Ref<rt::DisplayObject> _button, _fx;

 private:
  const std::string _layoutOfButton;
  const bool _fxOn;
};

}  // namespace match
