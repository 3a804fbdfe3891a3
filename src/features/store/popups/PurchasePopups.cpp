/*
 * Connects the store's questions and purchase events with the popups that players see. join
 * answers the questions with the store, the no-network popup or the confirmation. A purchase
 * request puts up a waiting popup, and the completion event closes it and tells the outcome. Both
 * handlers share a weak reference to that popup and show things only once the window is active.
 */
#include "features/store/popups/PurchasePopups.h"

#include "app/NotificationType.h"
#include "assets/Sounds.h"
#include "config/TextManager.h"
#include "features/chest/PiggyBankManager.h"
#include "features/store/StoreManager.h"
#include "features/store/popups/BaseStorePopup.h"
#include "features/store/popups/PurchaseItemPopUp.h"
#include "features/store/popups/RequestPurchasePopup.h"
#include "ui/popup/NetworkUnavailablePopup.h"

namespace match {
namespace {

// The platform may have put its own window over the game.
void whenActive(rt::Object& owner, const std::function<void()>& show) {
  rt::Window& window = *UiKit::instance().engine.window;
  if (window.isActive()) return show();
  window.once("activate", owner, [show](rt::Event&) { show(); });
}

rt::Ref<BaseGamePopup> outcomePopup(const rt::Value& outcome) {
  const TextManager texts;
  // Only the presence of "cancelled" counts, not its value: success false with cancelled false
  // gives the failure texts, success false alone the network popup.
  const bool isPaid = outcome["success"].boolean();
  // The store hasn't said anything.
  if (!isPaid && !outcome.has("cancelled")) return rt::make<NetworkUnavailablePopup>();
  const std::string key = isPaid ? "currencystore_success" : "currencystore_fail";
  return rt::make<DynamicPopUp>(DynamicPopUp::Message{.title = texts.getText(key + "_title"),
                                                      .body = texts.getText(key + "_body"),
                                                      .textureName = isPaid ? "mainimagerect_purchase" : ""});
}

}  // namespace

void PurchasePopups::join(StoreManager& store, GameQuestions& questions) {
  questions.openCoinStore.answer(store, [](int missing) { BaseStorePopup::displayStorePopup(missing); });
  questions.showNoNetwork.answer(store, [] { rt::make<NetworkUnavailablePopup>()->displayPopUp(); });
  questions.confirmPurchase.answer(store, [](const rt::Value& item) {
    // A confirmation that is already up stays, and the new question is dropped, even if it's about
    // another item.
    const bool isAsking = dynamic_cast<PurchaseItemPopUp*>(VSPopUpManager::getCurrentPopUp());
    if (!isAsking) rt::make<PurchaseItemPopUp>(item.instance<AbstractStoreObject>())->displayPopUp();
  });

  // Shared because both handlers outlive join, and weak so that it doesn't keep a closed popup
  // alive.
  const auto pending = std::make_shared<rt::Weak<RequestPurchasePopup>>();
  store.purchases().on(PurchaseService::REQUESTED, store, [&store, pending](rt::Event&) {
    whenActive(store, [pending] {
      const auto popup = rt::make<RequestPurchasePopup>();
      *pending = popup;
      popup->displayPopUp();
    });
  });
  const auto onOutcome = [&store, pending](rt::Event& event) {
    // The player waits for something newer.
    const bool isOld = event.data()["late"].boolean() && !event.data()["success"].boolean();
    // A late failure must not close the popup of a purchase now under way; a late success still
    // goes through.
    if (isOld && *pending && (*pending)->isOpen()) return;
    PiggyBankManager* chest = PiggyBankManager::current();
    const bool isTold =
        event.data()["success"].boolean() && chest && chest->celebrates(event.data()["sku"].text());
    // Captures the data rather than the event, which may be gone by the time the window is active.
    whenActive(store, [pending, isTold, outcome = event.data()] {
      // The chest celebrates this purchase itself, so only the waiting popup goes, without sound
      // or outcome.
      if (isTold) return *pending ? (*pending)->closePopUp() : void();
      if (outcome["success"].boolean()) Sounds::playSound(Sounds::SOUND_COINS_PURCHASED);
      const auto show = [outcome] { outcomePopup(outcome)->displayPopUp(); };
      if (*pending && (*pending)->isOpen()) return (*pending)->closePopUp(show);
      show();
    });
  };
  UiKit::instance().bus.on(NotificationType::CURRENCY_PURCHASE_COMPLETED, store, onOutcome);
}

}  // namespace match
