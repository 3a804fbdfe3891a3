#include "features/rescue/DesperateBuyPopup.h"

#include "app/StringUtil.h"
#include "config/TextManager.h"
#include "features/rescue/DesperateBuyManager.h"
#include "features/store/CurrencyUtil.h"
#include "features/store/popups/BaseStorePopup.h"
#include "features/store/popups/PackTile.h"
#include "ui/layout/LayoutUse.h"
#include "ui/widgets/Countdown.h"

namespace match {

const rt::Class& DesperateBuyPopup::type() {
  using Me = DesperateBuyPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.DesperateBuyPopup", EventPopup::type())
          .fields<&Me::_timerTxt, &Me::_offerTxt, &Me::_priceTxt, &Me::_disablePriceTxt, &Me::_coinsTxt,
                  &Me::_buyButton, &Me::_disableBtn, &Me::_containers>();
  return type;
}
RT_CLASS(DesperateBuyPopup)
USES_LAYOUT(DesperateBuyPopup, "DesperateBuyPopupLayout")

DesperateBuyPopup::DesperateBuyPopup(Callback left, Callback bought)
    : EventPopup("event_rescue", {}),
      _left(std::move(left)),
      _bought(std::move(bought)),
      _pack(DesperateBuyManager::current()->pack()) {}

void DesperateBuyPopup::init(bool refresh) {
  const TextManager texts;
  buildEvent("DesperateBuyPopupLayout", {});
  _offerTxt->setText(StringUtil::replace(texts.getText("desperate_buy_offer"),
                                         {DesperateBuyManager::current()->discount()}));
  const std::string price =
      StringUtil::replace(texts.getText("desperate_buy_price"), {CurrencyUtil::getFormatCurrency(*_pack)});
  for (const auto& text : {_priceTxt, _disablePriceTxt}) text->setText(price);
  _coinsTxt->setText(std::to_string(_pack->data["coins"].integer()));

  std::vector<PackTile> tiles = PackTile::of(*_pack);
  for (PackTile& tile : tiles)
    if (tile.amount.starts_with('x')) tile.amount.front() = '+';
  std::vector<rt::Container*> groups;
  for (int i = 0; i < _containers->childCount(); ++i)
    groups.push_back(dynamic_cast<rt::Container*>(_containers->childAt(i)));
  PackTile::show(tiles, groups);

  _disableBtn->setVisible(false);
  _buyButton->on<&DesperateBuyPopup::onBuy>("triggered", *this);
  showTime();
  EventPopup::init(refresh);
}

void DesperateBuyPopup::showTime() {
  const auto end = [this] {
    _timerTxt->setText("00:00:00");
    _buyButton->setVisible(false);
    _disableBtn->setVisible(true);
    DesperateBuyManager::current()->resetOffer();
  };
  const auto left = [] { return DesperateBuyManager::current()->getTimeLeft(); };
  Countdown::show(*_timerTxt, left, end);
}

void DesperateBuyPopup::onBuy() {
  if (isClosing()) return;
  trackClick(BaseStorePopup::trackedSku(_pack->sku));
  closePopUp([pack = _pack, bought = _bought] {
    if (bought) bought();
    pack->requestPayment();
  });
}

void DesperateBuyPopup::onExitCallback() {
  if (_left) _left();
}

}  // namespace match
