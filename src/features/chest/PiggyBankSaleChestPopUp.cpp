/*
 * Shows the chest in the layout state it was made for and turns a tap on the green button into a
 * purchase or a plain close. The constructor settles state and coin count; init builds the layout
 * and fills texts, meter and either the countdown or the treasure figure; the end of the opening
 * tween sets the figure going. Price, minimum, maximum and time left are read from the current
 * PiggyBankManager, which therefore has to exist.
 */
#include "features/chest/PiggyBankSaleChestPopUp.h"

#include <algorithm>

#include "app/StringUtil.h"
#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "features/store/AbstractStoreObject.h"
#include "features/store/popups/BaseStorePopup.h"
#include "ui/layout/LayoutUse.h"
#include "ui/widgets/Countdown.h"

namespace match {

const rt::Class& PiggyBankSaleChestPopUp::type() {
  using Me = PiggyBankSaleChestPopUp;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.PiggyBankSaleChestPopUp", EventPopup::type())
          .fields<&Me::_greenBtn, &Me::_greenText, &Me::_description, &Me::_timer, &Me::_eventTimer,
                  &Me::_currentCoins, &Me::_piggyAmin, &Me::_progressBarContainer, &Me::_lock>();
  return type;
}
RT_CLASS(PiggyBankSaleChestPopUp)
USES_LAYOUT(PiggyBankSaleChestPopUp, "PiggyBankSaleChestLayout", "states", "intropopup", "notMaxed", "maxed",
            "redeemed")

PiggyBankSaleChestPopUp::PiggyBankSaleChestPopUp(State state, int coins)
    : EventPopup("event_chest", {}),
      _state(state != PiggyBankManager::REDEEM_POPUP && !PiggyBankManager::current()->gotMinValue()
                 ? PiggyBankManager::INTRO_POPUP
                 : state),
      _coins(coins) {}

void PiggyBankSaleChestPopUp::init(bool refresh) {
  const PiggyBankManager& chest = *PiggyBankManager::current();
  // In the other two states the same button carries a plain text instead of a price, and onGreen
  // just closes. Both places test the same pair of states and must stay in step.
  const bool isForSale =
      _state == PiggyBankManager::NOT_MAXED_POPUP || _state == PiggyBankManager::MAXED_POPUP;
  buildEvent("PiggyBankSaleChestLayout", _state);
  _currentCoins->setText(std::to_string(_coins));
  showFilling();
  _description->setText(bodyText());
  _greenText->setText(isForSale ? chest.realPrice() : TextManager().getText("levellimit_title"));
  _greenBtn->on<&PiggyBankSaleChestPopUp::onGreen>("triggered", *this);
  const bool isRedeemed = _state == PiggyBankManager::REDEEM_POPUP;
  // A bought chest gets no countdown: it would close the popup at the end of the event, in the
  // middle of the celebration.
  _eventTimer->setVisible(!isRedeemed);
  if (isRedeemed) {
    showTreasure(refresh);
  } else {
    Countdown::show(
        *_timer, [&chest] { return chest.getTimeLeft(); }, [this] { closePopUp(); });
  }
  EventPopup::init(refresh);
}

std::string PiggyBankSaleChestPopUp::bodyText() const {
  const TextManager texts;
  if (_state == PiggyBankManager::INTRO_POPUP)
    return StringUtil::replace(texts.getText("piggy_sale_chest_description_intro"),
                               {PiggyBankManager::current()->minValue()});
  if (_state == PiggyBankManager::REDEEM_POPUP)
    return StringUtil::replace(texts.getText("piggy_sale_chest_description_redeem"), {_coins});
  return texts.getText(_state == PiggyBankManager::MAXED_POPUP ? "piggy_sale_chest_description_maxed"
                                                               : "piggy_sale_chest_description_not_maxed");
}

// The lock hangs where there is enough to open it.
void PiggyBankSaleChestPopUp::showFilling() {
  const PiggyBankManager& chest = *PiggyBankManager::current();
  const bool isOpened = _state == PiggyBankManager::REDEEM_POPUP;
  // At least 1, so that a maximum of 0 doesn't divide by zero. With 300 coins, a minimum of 600
  // and a maximum of 1200, the meter is a quarter full and the lock hangs at half its width.
  const double most = std::max(1, chest.maxValue());
  const auto meter = addMeter(*_progressBarContainer, "chest", isOpened ? 1 : _coins / most);
  // Capped at 1, so a minimum above the maximum leaves the lock at the end of the bar.
  _lock->setX(_progressBarContainer->x() + meter->width() * std::min(1.0, chest.minValue() / most));
  _lock->setVisible(_state == PiggyBankManager::INTRO_POPUP);
}

// It springs open as soon as the player can see it.
void PiggyBankSaleChestPopUp::showTreasure(bool isOpen) {
  _treasure = rt::make<PiggyBankFigure>();
  _piggyAmin->addChild(_treasure);
  if (isOpen)
    _treasure->play(PiggyBankFigure::PURCHASE, 1);
  else
    _treasure->playByTime(PiggyBankFigure::PURCHASE, 0, 0);
}

void PiggyBankSaleChestPopUp::onDisplayPopUpTweenComplete(const Callback& actionCallback) {
  EventPopup::onDisplayPopUpTweenComplete(actionCallback);
  // There is a figure in the redeemed state alone; the others are done here.
  if (!_treasure) return;
  constexpr double LID_UP = 0.5;
  _treasure->play(PiggyBankFigure::PURCHASE, 1);
  if (!GameConfig::GENERAL_EFFECT_ENABLED) return;
  UiKit::tweens().after(LID_UP, *_treasure, [this] {
    throwConfetti(globalToLocal(_piggyAmin->localToGlobal({0, 0})));
  });
}

void PiggyBankSaleChestPopUp::onGreen() {
  // A second tap during the closing must not start another purchase.
  if (isClosing()) return;
  const bool isForSale =
      _state == PiggyBankManager::NOT_MAXED_POPUP || _state == PiggyBankManager::MAXED_POPUP;
  if (!isForSale) return closePopUp();
  const auto pack = PiggyBankManager::current()->getStoreObject();
  if (!pack) return;
  trackClick(BaseStorePopup::trackedSku(pack->sku));
  // The callback captures nothing of the popup and asks for the manager anew. buy() tests the
  // event and the minimum again, so an event that ended meanwhile leads to no payment.
  closePopUp([] { PiggyBankManager::current()->buy(); });
}

}  // namespace match
