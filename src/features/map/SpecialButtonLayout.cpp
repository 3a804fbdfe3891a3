#include "features/map/SpecialButtonLayout.h"

namespace match {

const rt::Class& SpecialButtonLayout::type() {
  static const rt::Class& type =
      rt::Class::define<SpecialButtonLayout>("match.SpecialButtonLayout", BaseUiElement::type())
          .fields<&SpecialButtonLayout::_button, &SpecialButtonLayout::_fx>();
  return type;
}
RT_CLASS(SpecialButtonLayout)

void SpecialButtonLayout::onCreated() {
  BaseUiElement::onCreated();
  buildLayout(_layoutOfButton);
  stopMotions();
  showFx(true);
}

void SpecialButtonLayout::showFx(bool isShown) {
  if (_fx) _fx->setVisible(isShown && _fxOn);
}

void SpecialButtonLayout::startAnimation(std::function<void()> endCallback, double delay) {
  playMotions();
  if (endCallback) UiKit::tweens().after(delay, *this, std::move(endCallback));
}

}  // namespace match
