/*
 * Works out what keys and playing on cost, and asks for purchases over the bus. Only the paid keys
 * are requested; the free ones are remembered in a single order and handed out when the bus
 * reports the purchase as completed.
 */
#include "features/tower/MysteryTowerPurchaseAssistant.h"

#include <utility>

#include "app/NotificationType.h"
#include "features/store/StoreManager.h"
#include "features/tower/MysteryTowerManager.h"
#include "features/tracking/TrackingManager.h"

namespace match {

void MysteryTowerPurchaseAssistant::onCreated() {
  _services.bus.on<&MysteryTowerPurchaseAssistant::onPurchaseCompleted>(
      NotificationType::PMV2_PURCHASE_COMPLETED, *this);
}

// The amount includes the free keys. With a step of 5, 10 keys give 10/5 + 9/5 = 2 + 1 = 3 free
// and 7 to pay; 5 keys give 1 free and 4 to pay.
MysteryTowerPurchaseAssistant::Order MysteryTowerPurchaseAssistant::calculateMysteryTowerDiscount(
    int amount) const {
  const int step = _services.tower.keysInDiscount();
  // A step of 0 would divide by zero, and with 1 more keys would be free than were asked for.
  const int free = step < 2 ? 0 : amount / step + (amount - 1) / step;
  return {free, amount - free};
}

int MysteryTowerPurchaseAssistant::calculatePriceToPay(int amount) const {
  const rt::Value key = _services.questions.itemForSale(StoreManager::MYSTERY_TOWER_KEY, "");
  const auto* item = key.instance<AbstractStoreObject>();
  // A fraction of a coin is cut off, and an item that isn't for sale costs 0.
  return item ? static_cast<int>(item->price_per_unit * calculateMysteryTowerDiscount(amount).amountToPay)
              : 0;
}

int MysteryTowerPurchaseAssistant::obtainKeepPlayingValue() const {
  const rt::Value way = _services.questions.itemForSale(StoreManager::MYSTERY_TOWER_KEEP_PLAYING, "");
  auto* item = way.instance<AbstractStoreObject>();
  if (!item) return 0;
  // The price changes during a climb, so it is set anew each time before the cost is read.
  item->price_per_unit = _services.tower.getKeepPlayingPrice();
  return item->cost();
}

void MysteryTowerPurchaseAssistant::request(std::string_view type, int amount) const {
  _services.bus.dispatchEventWith(
      NotificationType::PMV2_REQUEST_PURCHASE, false,
      rt::Value::object({{"storeItemType", type}, {"storeItemID", type}, {"amount", amount}}));
}

void MysteryTowerPurchaseAssistant::buyKeys(int amount) {
  // Kept before the request goes out, so that the order is there when the completion arrives.
  _order = calculateMysteryTowerDiscount(amount);
  request(StoreManager::MYSTERY_TOWER_KEY, _order.amountToPay);
}

void MysteryTowerPurchaseAssistant::buyKeepPlaying() {
  // Called for the price it sets; the result isn't needed.
  obtainKeepPlayingValue();
  request(StoreManager::MYSTERY_TOWER_KEEP_PLAYING, 1);
}

void MysteryTowerPurchaseAssistant::onPurchaseCompleted(rt::Event& event) {
  if (event.data()["type"].text() != StoreManager::MYSTERY_TOWER_KEY) return;
  // Taking the order empties it, so a further completion gives no free keys twice.
  const int free = std::exchange(_order, {}).discountInKeys;
  if (free <= 0) return;
  _services.tower.earnKeys(free);
  _services.questions.trackEvent(
      TrackingManager::GAME_BONUS,
      rt::Value::object({{"item_id", StoreManager::MYSTERY_TOWER_KEY}, {"item_qty", free}}));
}

}  // namespace match
