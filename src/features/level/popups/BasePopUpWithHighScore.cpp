#include "features/level/popups/BasePopUpWithHighScore.h"

#include <algorithm>

#include "app/NotificationType.h"

namespace match {

void BasePopUpWithHighScore::displayPopUp(Callback actionCallback, TweenMotion, Overlay overlay, bool pause) {
  BaseGamePopup::displayPopUp(std::move(actionCallback), TweenInFromTopChildren, std::move(overlay), pause);
}

void BasePopUpWithHighScore::closePopUp(Callback actionCallback, TweenMotion, Callback closedCallback) {
  BaseGamePopup::closePopUp(std::move(actionCallback), TweenOutToBottomChildren, std::move(closedCallback));
}

void BasePopUpWithHighScore::build() {
  _isBroken = true;
  BaseGamePopup::build();
  _isBroken = false;
}

void BasePopUpWithHighScore::init(bool refresh) {
  useLayout("BasePopUpWithHighScoreLayout");
  addHighScore();
  _mainElement = makeMainElement();
  _mainElement->init(refresh);
  _mainElement->on<&BasePopUpWithHighScore::onTrigger>("triggered", *this);
  addChild(_mainElement);
  if (_highScoreElement) {
    _highScoreElement->setPosition((_mainElement->width() - _highScoreElement->width()) / 2,
                                   _mainElement->height() - OVERLAP);
  }
  BaseGamePopup::init(refresh);
}

void BasePopUpWithHighScore::addHighScore() {
  _highScoreElement =
      HighScoreElement::isDue() ? rt::make<HighScoreElement>(highScoreStyle(), this) : nullptr;
  if (!_highScoreElement) return;
  _highScoreElement->init();
  addChild(_highScoreElement);
}

double BasePopUpWithHighScore::extraHeight() const {
  return _highScoreElement ? _highScoreElement->height() - OVERLAP : 0;
}

// Never larger than it was drawn.
void BasePopUpWithHighScore::centerPopUp() {
  if (!_mainElement || !stage()) return;
  const double width = _mainElement->width(), height = _mainElement->height() + extraHeight();
  const double room = LayoutUtils::stageHeight() - _questions.summaryOfferHeight();
  setPivot(width / 2, height / 2);
  setPosition(LayoutUtils::stageWidth() / 2, room / 2);
  setScale(std::min({1.0, LayoutUtils::stageWidth() / width, room / height}));
}

void BasePopUpWithHighScore::onTrigger(rt::Event& event) {
  const auto* button = dynamic_cast<const rt::DisplayObject*>(event.target());
  const auto action = button ? _buttonActionMap.find(button->name()) : _buttonActionMap.end();
  if (action == _buttonActionMap.end() || isOpening() || isClosing()) return;
  if (!isEnabled(action->first)) return;
  if (action->first.find("exit") != std::string::npos) {
    _questions.takeOffMedal();
  } else {
    _notificationDispatcher.dispatchEventWith(NotificationType::POPUP_BUTTON_CLICK);
  }
  closePopUp(action->second);
}

void BasePopUpWithHighScore::onStartGame() {
  closePopUp([] {});
}

// There is no other way out of the level, even where there was nothing to show.
void BasePopUpWithHighScore::onClosed() {
  _mainElement = nullptr;
  _highScoreElement = nullptr;
  _notificationDispatcher.dispatchEventWith(NotificationType::ENABLE_BUTTONS);
  BaseGamePopup::onClosed();
  if (std::exchange(_isBroken, false)) onExitCallback();
}

}  // namespace match
