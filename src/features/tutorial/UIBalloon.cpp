/*
 * Builds the balloon from its layout with the text that the command names, and sends a skip
 * notification over the bus when the cross is pressed.
 */
#include "features/tutorial/UIBalloon.h"

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& UIBalloon::type() {
  static const rt::Class& type =
      rt::Class::define<UIBalloon>("match.UIBalloon", BaseUiElement::type())
          .fields<&UIBalloon::_tutorialText, &UIBalloon::_skipShade, &UIBalloon::_skipButton>();
  return type;
}
RT_CLASS(UIBalloon)
USES_LAYOUT(UIBalloon, "UIBalloonLayout")

bool UIBalloon::canBeSkipped() const {
  return rt::toNumber(_data["no_skip_button"]) != 1;
}

void UIBalloon::onCreated() {
  BaseUiElement::onCreated();
  setName("tutorial_balloon");
  buildLayout("UIBalloonLayout");
  // Begins 24 points low and transparent, so that the tween has a way to rise and to fade in.
  _layoutSprite->setY(24);
  _layoutSprite->setAlpha(0);
  UiKit::tweens().tween(*_layoutSprite, 0.25).to("y", 0).to("alpha", 1).ease(rt::Ease::backOut);
  _tutorialText->setText(TextManager().getText(_data["text"].text()));
  _skipButton->setName("tutorial_skip_button");
  _skipButton->setVisible(false);
  // The grey shade is there from the start; the cross stays hidden until the timer below has run.
  // Without a way to skip neither is shown, and no timer starts.
  _skipShade->setVisible(canBeSkipped());
  if (!canBeSkipped()) return;
  const auto grey = rt::make<rt::ColorFilter>();
  grey->setSaturation(-1);
  _skipShade->setFilter(grey);
  _skipButton->on<&UIBalloon::onSkip>("triggered", *this);
  UiKit::tweens().after(GameConfig::CHEAT_MODE ? DEV_SKIP_TIME : SKIP_TIME, *this,
                        [this] { _skipButton->setVisible(true); });
}

void UIBalloon::onSkip() {
  UiKit::instance().bus.dispatchEventWith(NotificationType::TUTORIAL_SKIP);
}

}  // namespace match
