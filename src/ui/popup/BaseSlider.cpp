#include "ui/popup/BaseSlider.h"

namespace match {

void BaseSlider::displayPopUp(Callback actionCallback, TweenMotion tweenMotion, Overlay overlay, bool pause) {
  if (isOpen()) return;
  _actionCallback = std::move(actionCallback);
  BaseGamePopup::displayPopUp([this] { onDisplay(); }, std::move(tweenMotion), std::move(overlay), pause);
}

void BaseSlider::countdown() {
  UiKit::tweens().after(DISPLAY_TIME, *this, [this] { onCountDownComplete(); });
}

void BaseSlider::centerPopUp() {
  setY((LayoutUtils::stageHeight() - height()) / 2);
}

void BaseSlider::onExitCallback() {
  if (const Callback action = std::exchange(_actionCallback, {})) action();
}

// The game waits for it, even where there was nothing to show.
void BaseSlider::onClosed() {
  BaseGamePopup::onClosed();
  // What it is given when it comes again at once waits for that end.
  if (!isOpen()) BaseSlider::onExitCallback();
}

}  // namespace match
