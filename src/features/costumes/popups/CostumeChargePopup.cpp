#include "features/costumes/popups/CostumeChargePopup.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "assets/Sounds.h"
#include "features/Singleton.h"
#include "features/costumes/Costume.h"
#include "features/costumes/popups/CostumePicture.h"
#include "features/profile/User.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr std::string_view CHARGE_ITEM = "costume_charge";

int coins() {
  return Singleton::instance().user()->lollipops();
}

}  // namespace

const rt::Class& CostumeChargePopup::type() {
  using Me = CostumeChargePopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.CostumeChargePopup", BaseGamePopup::type())
          .fields<&Me::_placeHolder, &Me::_defaultBar, &Me::_bar, &Me::_chargeText, &Me::_chargesAmount,
                  &Me::_buyBtn, &Me::_plusCharge, &Me::_minusCharge, &Me::_slider>();
  return type;
}
RT_CLASS(CostumeChargePopup)
USES_LAYOUT(CostumeChargePopup, "CostumeChargeLayout", "amount", "thumb", "background")

void CostumeChargePopup::init(bool refresh) {
  buildLayout("CostumeChargeLayout");
  _maxBarScaleValue = _bar->scaleX();
  CostumePicture::put(*_placeHolder, _costume.id);
  _chooser = rt::make<Slider>(_slider);
  _chooser->init();
  _chooser->minValue = 0;
  _chooser->maxValue = _costume.totalCharges;
  _chooser->setMinPosition((_costume.currentCharges() + 1.0) / std::max(1, _costume.totalCharges));
  _chooser->on("change", *this, [this](rt::Event&) {
    choose(static_cast<int>(_chooser->value()) - _costume.currentCharges());
  });
  _minusCharge->on("triggered", *this, [this](rt::Event&) { choose(_chargeAmount - 1); });
  _plusCharge->on("triggered", *this, [this](rt::Event&) { choose(_chargeAmount + 1); });
  _buyBtn->on<&CostumeChargePopup::onBuy>("triggered", *this);
  // As many as the player can pay.
  choose(_chargeAmount ? _chargeAmount : coins() / std::max(1, _costume.lollipopPerCharge));
  BaseGamePopup::init(refresh);
}

int CostumeChargePopup::price() const {
  return Singleton::instance().questions().coinPrice(CHARGE_ITEM, _costume.id, _chargeAmount);
}

void CostumeChargePopup::choose(int amount) {
  _chargeAmount = std::clamp(amount, 1, std::max(1, _costume.totalCharges - _costume.currentCharges()));
  show();
}

void CostumeChargePopup::show() {
  const int before = _costume.currentCharges(), after = before + _chargeAmount;
  const double total = std::max(1, _costume.totalCharges);
  _defaultBar->setScaleX(before / total * _maxBarScaleValue);
  _bar->setScaleX(after / total * _maxBarScaleValue);
  _chargesAmount->setText(rt::join(after, '/', _costume.totalCharges));
  _chargeText->setText(rt::join("+ ", _chargeAmount));
  dynamic_cast<rt::TextField&>(*_buyBtn->find("amount")).setText(std::to_string(price()));
  if (static_cast<int>(_chooser->value()) != after) _chooser->setValue(after);
}

void CostumeChargePopup::onExit() {
  Singleton::instance().questions().trackEvent(
      "APP_POPUP_CLICKED", rt::Value::object({{"item_id", _costume.id + "_perkRecharge_close"},
                                              {"existing_charges", _costume.currentCharges()},
                                              {"hc_bal", std::to_string(coins())},
                                              {"popup_cd", getPopupName()},
                                              {"click_cd", "exit"}}));
  closePopUp();
}

void CostumeChargePopup::onBuy() {
  Singleton::instance().questions().trackEvent(
      "APP_ITEM_CLICKED", rt::Value::object({{"item_id", _costume.id + "_perkRecharge_buy"},
                                             {"item_qty", _chargeAmount},
                                             {"existing_charges", _costume.currentCharges()},
                                             {"hc_bal", std::to_string(coins())}}));
  _notificationDispatcher.on<&CostumeChargePopup::onBought>(NotificationType::PURCHASE_COMPLETE, *this);
  _notificationDispatcher.dispatchEventWith(
      NotificationType::PURCHASE_ITEM_CONFIRM, false,
      rt::Value::object({{"type", CHARGE_ITEM}, {"name", _costume.id}, {"amount", _chargeAmount}}));
}

// Who comes back without the coins may try again.
void CostumeChargePopup::onBought(rt::Event& event) {
  _notificationDispatcher.off<&CostumeChargePopup::onBought>(NotificationType::PURCHASE_COMPLETE, *this);
  if (!event.data().boolean()) return;
  Sounds::playSound(Sounds::SOUND_BOOSTER_RECEIVE);
  _notificationDispatcher.dispatchEventWith(NotificationType::CHARGE_BUY);
  closePopUp();
}

}  // namespace match
