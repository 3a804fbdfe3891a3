/*
 * Shows the limited-time bundle with its contents, price and remaining time. popupFlowShow decides
 * whether it comes up; the constructor then picks the pack and its end time from the store tier.
 * init fills the layout, and countDown runs on each SECOND_PASSED event and closes the popup when
 * the time is up. onGo closes it too and leaves the payment to the closing callback.
 */
#include "features/store/popups/SpecialOfferPopup.h"

#include "app/NotificationType.h"
#include "config/TextManager.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/map/popups/PopupFlowHook.h"
#include "features/store/CurrencyUtil.h"
#include "features/store/StoreManager.h"
#include "features/store/popups/BaseStorePopup.h"
#include "features/store/popups/PackTile.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// None when no such time runs, or the player has no use for the bundle.
StoreManager::Item packOnOffer() {
  StoreManager& store = *Singleton::instance().storeManager();
  const StoreManager::Item pack =
      store.getStoreObjectByTypeSku(StoreManager::BUNDLE, store.storeTier().getSpecialBundle()["sku"].text());
  return pack && store.isOfUse(*pack) ? pack : nullptr;
}

using StoreHook = PopupFlowHook<StoreManager, SpecialOfferPopup>;

}  // namespace

const rt::Class& SpecialOfferPopup::type() {
  using Me = SpecialOfferPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.SpecialOfferPopup", BaseGamePopup::type())
          .fields<&Me::_title, &Me::_coinAmount, &Me::_coinPicture, &Me::_boosterContainer, &Me::_timer,
                  &Me::_price, &Me::_goBtn, &Me::_exitBtn>();
  return type;
}
RT_CLASS(SpecialOfferPopup)
RT_CLASS(StoreHook)
USES_LAYOUT(SpecialOfferPopup, "SpecialOfferPopupLayout")

SpecialOfferPopup::SpecialOfferPopup()
    : _pack(packOnOffer()),
      _endTime(Singleton::instance().storeManager()->storeTier().getSpecialBundle()["endTime"].number()) {}

void SpecialOfferPopup::onCreated() {
  BaseGamePopup::onCreated();
  // init reads _pack without a test, so a popup with no pack must not get that far.
  if (!_pack) dispose();
}

bool SpecialOfferPopup::popupFlowShow(const rt::Value& popupData) {
  constexpr PopupFlowManagerV2::Name SHOWN = "SpecialOfferShown";
  PopupFlowManagerV2& flow = *Singleton::instance().popupFlowManager();
  // The flag is set only when the popup really comes, so a call with no pack or with "enabled" off
  // leaves a later one free to show it.
  if (!popupData["params"]["enabled"].boolean() || flow.getFlag(SHOWN) || !packOnOffer()) return false;
  flow.setFlag(SHOWN, true);
  rt::make<SpecialOfferPopup>()->displayPopUp();
  return true;
}

void SpecialOfferPopup::init(bool refresh) {
  buildLayout("SpecialOfferPopupLayout");
  // A title in the pack's data wins over its display name; both are text keys.
  const std::string title = _pack->data["title"].text();
  _title->setText(TextManager().getText(title.empty() ? _pack->display_name : title));
  _coinAmount->setText(std::to_string(_pack->data["coins"].integer()));
  // Without a texture for the asset, the picture stays as the layout has it.
  if (const rt::Ref<rt::Texture> heap = _assetManager.getTexture(_pack->asset))
    _coinPicture->setTexture(heap);
  std::vector<rt::Container*> groups;
  for (int i = 0; i < _boosterContainer->childCount(); ++i)
    groups.push_back(dynamic_cast<rt::Container*>(_boosterContainer->childAt(i)));
  PackTile::show(PackTile::of(*_pack, Singleton::instance().questions().costumes()), groups);
  _price->setText(CurrencyUtil::getFormatCurrency(*_pack));
  _goBtn->on<&SpecialOfferPopup::onGo>("triggered", *this);
  _exitBtn->on<&SpecialOfferPopup::onExit>("triggered", *this);
  countDown();
  BaseGamePopup::init(refresh);
}

void SpecialOfferPopup::initListeners() {
  BaseGamePopup::initListeners();
  _notificationDispatcher.on<&SpecialOfferPopup::countDown>(NotificationType::SECOND_PASSED, *this);
}

void SpecialOfferPopup::countDown() {
  // Held at 0 once the time is over, which the test below relies on: an end at 1000 gives 60 at
  // 940, and 0 rather than -3 at 1003.
  const double left = std::max(0.0, _endTime - TimeFormat::timestamp(UiKit::instance().engine.clock));
  _timer->setText(BaseStorePopup::timeLeft(left));
  if (left == 0 && isOpen()) closePopUp();
}

void SpecialOfferPopup::onGo() {
  // Keeps a second tap from asking for payment twice.
  if (isClosing()) return;
  trackClick(BaseStorePopup::trackedSku(_pack->sku));
  closePopUp([pack = _pack] { pack->requestPayment(); });
}

}  // namespace match
