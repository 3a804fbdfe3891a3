#include "features/map/SpecialButtonLayout.h"

namespace match {

const rt::Class& SpecialButtonLayout::type() {
  static const rt::Class& type =
      rt::Class::define<SpecialButtonLayout>("match.SpecialButtonLayout", BaseUiElement::type())
          .field<&SpecialButtonLayout::_button>("_button")
          .field<&SpecialButtonLayout::_fx>("_fx");
  return type;
}
RT_CLASS(SpecialButtonLayout)

void SpecialButtonLayout::onCreated() {
  BaseUiElement::onCreated();
  _motions = buildLayout(_layoutOfButton).params;
  showFx(true);
}

void SpecialButtonLayout::showFx(bool isShown) {
  if (_fx) _fx->setVisible(isShown && _fxOn);
}

void SpecialButtonLayout::startAnimation(std::function<void()> endCallback, double delay) {
  UiKit& kit = UiKit::instance();
  kit.uiBuilder().tweenBuilder()->start(*_layoutSprite, _motions);
  if (endCallback) kit.engine.plain.after(delay, *this, std::move(endCallback));
}

}  // namespace match
