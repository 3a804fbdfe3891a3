#include "features/season/SeasonPassActivateLayout.h"

#include "assets/Sounds.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/season/SeasonPassArt.h"
#include "features/store/CurrencyUtil.h"
#include "features/store/StoreManager.h"
#include "ui/layout/LayoutUse.h"
#include "ui/widgets/Countdown.h"

namespace match {
namespace {

StoreManager::Item pass() {
  return Singleton::instance().storeManager()->getStoreObjectByTypeSku(StoreManager::BUNDLE,
                                                                       SeasonPassManager::SKU);
}

}  // namespace

const rt::Class& SeasonPassActivateLayout::type() {
  using Me = SeasonPassActivateLayout;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.SeasonPassActivateLayout", SeasonPopup::type())
          .fields<&Me::_rewards, &Me::_activateBtn, &Me::_exitBtn, &Me::_timeText>();
  return type;
}
RT_CLASS(SeasonPassActivateLayout)
USES_LAYOUT(SeasonPassActivateLayout, "SeasonPassActivateLayout", "price", "placeholder", "text")

void SeasonPassActivateLayout::init(bool refresh) {
  buildSeason("SeasonPassActivateLayout");
  _activateBtn->on<&SeasonPassActivateLayout::onActivate>("triggered", *this);
  _exitBtn->on<&SeasonPassActivateLayout::onExit>("triggered", *this);
  // Without the product there is nothing to pay for.
  const StoreManager::Item product = pass();
  _activateBtn->setEnabled(product != nullptr);
  if (product) {
    auto& price = *_activateBtn->child<rt::TextField>("price");
    price.setText(rt::join(price.text(), " ", CurrencyUtil::getFormatCurrency(*product)));
  }
  SeasonPassArt::setStoreRewards(*_rewards);
  Countdown::show(
      *_timeText, [&season = _season] { return season.seasonRemainingTime(); }, [this] { onExit(); },
      TimeFormat::formatTimeDaysShort);
  if (!refresh) {
    _manager.sounds().play(Sounds::MATCHBONUS_ICE_CREAM_RAINBOW);
    // The player may just have bought it on another device.
    Singleton::instance().questions().syncSocialSession();
  }
  EventPopup::init(refresh);
}

void SeasonPassActivateLayout::onActivate() {
  trackClick(SeasonPassManager::PASS);
  closePopUp([&season = _season] {
    if (!season.isPassForSale()) return;
    season.setPurchasedFromStore(false);
    if (const StoreManager::Item product = pass()) product->requestPayment();
  });
}

}  // namespace match
