#include "features/level/popups/QuitPopup.h"

#include "app/display/DisplayUtils.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/events/views/EyeCatcher.h"
#include "features/level/popups/LosableItemPopUp.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& QuitPopup::type() {
  using Me = QuitPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.QuitPopup", BaseGamePopup::type())
          .fields<&Me::_greenButton, &Me::_greenText, &Me::_redButton, &Me::_events, &Me::_eventImage,
                  &Me::_progress, &Me::_itemImage, &Me::_redCross, &Me::_body>();
  return type;
}
RT_CLASS(QuitPopup)
USES_LAYOUT(QuitPopup, "AreYouSureLayout", "1", "6", "0", "5")
USES_LAYOUT(QuitPopup, "QuitGameEventsPopup", "1", "6", "0", "5")
USES_LAYOUT(QuitPopup, "LastChanceQuitPopupLayoutShort", "states", "basic", "hard")

QuitPopup::QuitPopup(const Look& look, std::vector<LosableItem> items, Callback leave)
    : _look(look), _items(std::move(items)), _leave(std::move(leave)) {}

QuitPopup::QuitPopup(LastChance chance, Callback leave)
    : _look(LAST_CHANCE), _chance(std::move(chance)), _leave(std::move(leave)) {}

void QuitPopup::init(bool refresh) {
  buildLayout(_look.layout);
  if (_events) LosableItemPopUp::fill(*_events, _items);
  if (_eventImage) showChance();
  if (_look.isCautious && _items.empty()) warnOfNothing();
  _greenButton->on<&QuitPopup::onStay>("triggered", *this);
  EyeCatcher::move(*_greenButton);
  // The next question may come while this one leaves.
  if (_redButton)
    _redButton->on("triggered", *this, [this](rt::Event&) {
      closePopUp();
      _leave();
    });
  BaseGamePopup::init(refresh);
}

// Nothing is at stake, so the text has all the room.
void QuitPopup::warnOfNothing() {
  constexpr double MIDDLE = 440, HEIGHT = 170;
  _body->setText(TextManager().getText("quit_game_confirm_body"));
  _body->setHeight(HEIGHT);
  _body->setPivot(_body->pivotX(), HEIGHT / 2);
  _body->setY(MIDDLE);
}

void QuitPopup::showChance() {
  const TextManager texts;
  for (rt::DisplayObject* states : _layoutSprite->findAll("states"))
    DisplayUtils::showOnly(dynamic_cast<rt::Container&>(*states), _chance.isHard ? "hard" : "basic");
  if (const auto picture = _assetManager.getTexture(_chance.picture)) _eventImage->setTexture(picture);
  const auto item = _chance.itemName.empty() ? nullptr : _assetManager.getTexture(_chance.itemName);
  _itemImage->setVisible(static_cast<bool>(item));
  _redCross->setVisible(static_cast<bool>(item));
  if (item) {
    DisplayUtils::showInBox(_itemImage->height(), *_itemImage, item);
    EyeCatcher::glitter(_itemImage.get(), 5, {.size = 25});
  }
  if (_chance.makeProgress) _progress->addChild(_chance.makeProgress());
  _body->setText(texts.getText(_chance.bodyKey));
  _greenText->setText(texts.getText(_chance.buttonKey));
}

void QuitPopup::onStay() {
  if (!_look.isCautious) trackClick("green");
  closePopUp();
}

void QuitPopup::onExit() {
  trackClick("exit");
  closePopUp(_leave);
}

void QuitPopup::nativeBackButtonClosePopup() {
  closePopUp(_look.isCautious ? Callback() : _leave);
}

}  // namespace match
