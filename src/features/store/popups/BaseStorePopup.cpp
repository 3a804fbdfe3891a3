#include "features/store/popups/BaseStorePopup.h"

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/screens/UIManager.h"
#include "features/store/AbstractStoreObject.h"
#include "features/store/PurchaseFlowManager.h"
#include "features/store/popups/StorePopUp.h"
#include "features/store/popups/StorePopupAlt.h"

namespace match {
namespace {

// A promotion may come after it.
constexpr PopupFlowManagerV2::Name CLOSED_FLAG = "CrmCoinStoreClosed";

void unlockRotation() {
  if (const auto& lockRotation = UiKit::instance().lockRotation) lockRotation(false);
}

}  // namespace

const rt::Class& BaseStorePopup::type() {
  static const rt::Class& type =
      rt::Class::define<BaseStorePopup>("match.BaseStorePopup", BaseGamePopup::type());
  return type;
}

void BaseStorePopup::displayStorePopup(int minAmount, Callback opened) {
  rt::Ref<BaseStorePopup> store;
  if (GameConfig::NEW_STORE_POPUP_ENABLED)
    store = rt::make<StorePopupAlt>(minAmount);
  else
    store = rt::make<StorePopUp>(minAmount);
  store->displayPopUp(std::move(opened));
}

std::string BaseStorePopup::trackedSku(std::string sku) {
  constexpr std::string_view PREFIX = "com.orvo.velloran.";
  if (const size_t at = sku.find(PREFIX); at != std::string::npos) sku.erase(at, PREFIX.size());
  return sku;
}

std::string BaseStorePopup::timeLeft(double seconds) {
  return TimeFormat::formatTime(seconds, TimeFormat::HOURS, true, true);
}

// The screen stays as it is until the player has left or paid.
void BaseStorePopup::initListeners() {
  BaseGamePopup::initListeners();
  if (const auto& lockRotation = UiKit::instance().lockRotation) lockRotation(true);
  _notificationDispatcher.on<&BaseStorePopup::onPaid>(NotificationType::CURRENCY_PURCHASE_COMPLETED, *this);
  _notificationDispatcher.on<&BaseStorePopup::onPurchase>(NotificationType::PURCHASE_TRIGGERED, *this);
}

void BaseStorePopup::onPurchase(rt::Event& event) {
  const rt::Ref<AbstractStoreObject> pack = event.data().instance<AbstractStoreObject>();
  // Every open store hears of it.
  if (!pack || isClosing() || VSPopUpManager::getCurrentPopUp() != this) return;
  _clicked = pack->sku;
  trackClick(trackedSku(pack->sku));
  closePopUp([pack] { pack->requestPayment(); });
}

// Coins that were paid for long ago have bought what the player is here for.
void BaseStorePopup::onPaid(rt::Event& event) {
  const bool isNeeded = _minAmount == 0 || Singleton::instance().purchaseFlowManager()->isWaiting();
  if (isNeeded || isClosing() || !event.data()["success"].boolean()) return;
  closePopUp([] { unlockRotation(); });
}

void BaseStorePopup::onExit() {
  onCloseButton();
  closePopUp();
}

void BaseStorePopup::onExitCallback() {
  unlockRotation();
  const Singleton& singleton = Singleton::instance();
  if (singleton.uiManager()->activeScreenID() == ScreenID::MAP_TEST_SCREEN)
    singleton.popupFlowManager()->setFlag(CLOSED_FLAG, true);
  _notificationDispatcher.dispatchEventWith(NotificationType::PURCHASE_ITEM_EXIT_FLOW);
}

}  // namespace match
