#include "features/chest/PiggyBankSaleChestPopUp.h"

#include "app/StringUtil.h"
#include "config/TextManager.h"
#include "features/chest/PiggyBankFigure.h"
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
                  &Me::_currentCoins, &Me::_piggyAmin>();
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
  const bool isForSale =
      _state == PiggyBankManager::NOT_MAXED_POPUP || _state == PiggyBankManager::MAXED_POPUP;
  buildEvent("PiggyBankSaleChestLayout", _state);
  _currentCoins->setText(std::to_string(_coins));
  _description->setText(bodyText());
  _greenText->setText(isForSale ? chest.realPrice() : TextManager().getText("levellimit_title"));
  _greenBtn->on<&PiggyBankSaleChestPopUp::onGreen>("triggered", *this);
  const bool isRedeemed = _state == PiggyBankManager::REDEEM_POPUP;
  _eventTimer->setVisible(!isRedeemed);
  if (isRedeemed) {
    showTreasure();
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

void PiggyBankSaleChestPopUp::showTreasure() {
  const auto figure = rt::make<PiggyBankFigure>();
  _piggyAmin->addChild(figure);
  figure->play(PiggyBankFigure::PURCHASE, 1);
}

void PiggyBankSaleChestPopUp::onGreen() {
  if (isClosing()) return;
  const bool isForSale =
      _state == PiggyBankManager::NOT_MAXED_POPUP || _state == PiggyBankManager::MAXED_POPUP;
  if (!isForSale) return closePopUp();
  const auto pack = PiggyBankManager::current()->getStoreObject();
  if (!pack) return;
  trackClick(BaseStorePopup::trackedSku(pack->sku));
  closePopUp([] { PiggyBankManager::current()->buy(); });
}

}  // namespace match
