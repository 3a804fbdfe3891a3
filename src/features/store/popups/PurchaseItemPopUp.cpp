/*
 * Asks the player to confirm spending coins on one store item. init fills the layout from _item:
 * picture, amount, hint, body text and a button that carries the price. The answer leaves as an
 * event on the notification bus: onBuy sends the confirmation together with the item,
 * onExitCallback sends the exit event. No coins are taken here.
 */
#include "features/store/popups/PurchaseItemPopUp.h"

#include "app/NotificationType.h"
#include "app/StringUtil.h"
#include "assets/Fonts.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/boosters/BoosterHint.h"
#include "features/level/BoosterPlaces.h"
#include "features/profile/User.h"
#include "runtime/stage/Image.h"
#include "ui/buttons/VSScaleButton.h"
#include "ui/layout/LayoutUse.h"
#include "ui/popup/TitleRibbon.h"

namespace match {

const rt::Class& PurchaseItemPopUp::type() {
  static const rt::Class& type = rt::Class::define<PurchaseItemPopUp>(
                                     "com.vessoria.match.ui.popup.PurchaseItemPopUp", BaseGamePopup::type())
                                     .handler<&PurchaseItemPopUp::onBuy>("onBuy");
  return type;
}
RT_CLASS(PurchaseItemPopUp)
USES_LAYOUT(PurchaseItemPopUp, "PurchaseItemLayout", "generic_popup_bg_small", "generic_text_bg_mapdark",
            "sliderCoin", "purchase_currency_text", "generic_box_white", "generic_exit", "purchase_button",
            "purchase_bg", "purchase_image_instance", "purchase_amount", "purchase_hint", "purchase_body",
            "titleribbon_instance")

void PurchaseItemPopUp::init(bool refresh) {
  constexpr std::string_view DIGITS = Fonts::Digits_Size42_ColorWhite_StrokeBrown_FixedWidth;
  const TextManager texts;
  // Read once, so that the body text and the button name the same price.
  const int cost = _item->cost();
  const auto picture = [this](std::string_view texture) {
    return rt::make<rt::Image>(_assetManager.getTexture(texture));
  };
  useLayout("PurchaseItemLayout");
  place({"generic_popup_bg_small"});
  place("purchase_bg", picture("generic_reward_glow"));
  place({"generic_text_bg_mapdark", "generic_box_white"});
  place("sliderCoin", picture("generic_coin"));
  placeText("purchase_currency_text", std::to_string(Singleton::instance().user()->lollipops()), DIGITS, 40,
            true);
  place("purchase_image_instance", picture(_item->asset));
  placeText("purchase_amount", rt::join("x", _item->amount), DIGITS, 46, true);
  // When this is empty, the hint is the use alone; otherwise it goes on a second line below the
  // use.
  const std::string notYet =
      BoosterPlaces::notYetHint(_item->name, Singleton::instance().user()->unlockedLevelIdPure());
  const std::string use = BoosterHint::use(_item->name);
  placeText("purchase_hint", notYet.empty() ? use : rt::join(use, '\n', notYet),
            Fonts::Caption_Size46_Color84253F, 34);
  // Both are text keys: an item without a description of its own falls back to the general one.
  const std::string body = _item->description.empty() ? "purchase_body" : _item->description;
  // The values go in as name, amount, cost, and a text used here has to count on that order.
  placeText(
      "purchase_body",
      StringUtil::replace(texts.getText(body), {texts.getText(_item->display_name), _item->amount, cost}),
      Fonts::Caption_Size46_Color84253F, 40);
  place<VSScaleButton>("purchase_button", {StringUtil::replace(texts.getText("get_more_val"), {cost}),
                                           std::string(LabelButton::GREEN),
                                           {},
                                           _assetManager.getTexture("generic_coin"),
                                           22,
                                           std::string(LabelButton::RIGHT),
                                           0.8});
  place("titleribbon_instance", rt::make<TitleRibbon>(texts.getText("purchase_title")));
  place({"generic_exit"});
  BaseGamePopup::init(refresh);
}

void PurchaseItemPopUp::onBuy() {
  // A second tap while the popup closes would otherwise track and confirm the purchase again.
  if (isClosing()) return;
  trackClick("buy");
  // The callback holds the item itself, so it doesn't have to read it from the popup by then.
  closePopUp([&bus = _notificationDispatcher, item = _item] {
    bus.dispatchEventWith(NotificationType::PURCHASE_ITEM_CONFIRM, false, item);
  });
}

void PurchaseItemPopUp::onExit() {
  // No callback is handed over here, so leaving this way confirms nothing.
  onCloseButton();
  closePopUp();
}

void PurchaseItemPopUp::onExitCallback() {
  _notificationDispatcher.dispatchEventWith(NotificationType::PURCHASE_ITEM_EXIT_FLOW);
}

}  // namespace match
