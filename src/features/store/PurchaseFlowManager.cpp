#include "features/store/PurchaseFlowManager.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "config/ModelManager.h"
#include "features/profile/User.h"

namespace match {
namespace {

// Fewer than these are hardly any.
constexpr int FEW_COINS = 20;

// How much is missing of what time brings by itself. Nothing else has an answer.
std::optional<int> missingOf(std::string_view type, const GameQuestions& questions) {
  if (type == StoreManager::LIFE && questions.missingLives.isAnswered()) return questions.missingLives();
  const int energy = questions.globalEnergy();
  if (type != StoreManager::GLOBAL_ENERGY || energy < 0) return {};
  return std::max(
      0, ModelManager::instance().data(ModelManager::GLOBAL_ENERGY_CONFIG)["maxEnergy"].integer() - energy);
}

// An item has another amount for as long as this lives.
class InAmount {
 public:
  InAmount(AbstractStoreObject& item, int amount) : _item(item), _usual(std::exchange(item.amount, amount)) {}
  ~InAmount() { _item.amount = _usual; }
  InAmount(const InAmount&) = delete;
  InAmount& operator=(const InAmount&) = delete;

 private:
  AbstractStoreObject& _item;
  int _usual;
};

}  // namespace

void PurchaseFlowManager::onCreated() {
  using Flow = PurchaseFlowManager;
  rt::EventDispatcher& bus = _services.bus;
  bus.on<&Flow::onPurchaseItem>(NotificationType::PURCHASE_ITEM, *this);
  bus.on<&Flow::onConfirm>(NotificationType::PURCHASE_ITEM_CONFIRM, *this);
  bus.on<&Flow::onExit>(NotificationType::PURCHASE_ITEM_EXIT_FLOW, *this);
  bus.on<&Flow::onPaymentEnded>(NotificationType::CURRENCY_PURCHASE_COMPLETED, *this);
  bus.on<&Flow::onRequest>(NotificationType::PMV2_REQUEST_PURCHASE, *this);
  _services.questions.coinPrice.answer(*this,
                                       [this](std::string_view type, std::string_view name, int amount) {
                                         const Item item = _services.store.getStoreItem(type, name);
                                         if (!item) return 0;
                                         const InAmount ordered(*item, amount);
                                         return item->cost();
                                       });
}

PurchaseFlowManager::Item PurchaseFlowManager::itemOf(const rt::Value& order) const {
  const Item item = order.instance<AbstractStoreObject>();
  return item ? item : _services.store.getStoreItem(order["type"].text(), order["name"].text());
}

void PurchaseFlowManager::onPurchaseItem(rt::Event& event) {
  if (const Item item = itemOf(event.data())) _services.questions.confirmPurchase(item);
}

void PurchaseFlowManager::onConfirm(rt::Event& event) {
  const Done done = [this](bool isBought) {
    _services.bus.dispatchEventWith(NotificationType::PURCHASE_COMPLETE, false, isBought);
  };
  const Item item = itemOf(event.data());
  if (!item) return done(false);
  buyInAmount(item, event.data()["amount"].integer(item->amount), done, true);
}

void PurchaseFlowManager::onRequest(rt::Event& event) {
  const rt::Value& order = event.data();
  const std::string type = order["storeItemType"].text();
  const Item item = _services.store.getStoreItem(type, order["storeItemID"].text());
  if (!item) return;
  const Done done = [this, type](bool isBought) {
    if (!isBought) return;
    _services.bus.dispatchEventWith(NotificationType::PMV2_PURCHASE_COMPLETED, false,
                                    rt::Value::object({{"type", type}}));
  };
  buyInAmount(item, order["amount"].integer(), done, false);
}

void PurchaseFlowManager::buyInAmount(const Item& item, int amount, Done done, bool hasPromotion) {
  if (amount <= 0) return done(false);
  const InAmount ordered(*item, amount);
  order(item, 0, std::move(done), hasPromotion);
}

void PurchaseFlowManager::order(const Item& item, int costOverride, Done done, bool hasPromotion) {
  // Nobody is led to coins that don't buy it.
  if (costOverride == 0 && item->isForMoney()) return done ? done(false) : void();
  const int cost = costOverride ? costOverride : item->cost();
  item->currentVariation = cost;
  start({item, item->amount, cost, std::move(done), hasPromotion});
}

bool PurchaseFlowManager::buy(const Purchase& purchase) const {
  if (!purchase.item) return _services.user.lollipops() >= purchase.cost;
  const InAmount ordered(*purchase.item, purchase.amount);
  return purchase.item->buy({}, purchase.cost);
}

void PurchaseFlowManager::start(Purchase purchase) {
  _waiting = std::move(purchase);
  // Nobody is to pay for coins that they can't spend then.
  const int missing = _waiting->cost - _services.user.lollipops();
  const bool hasRoom = !_waiting->item || _services.store.hasRoomFor(*_waiting->item);
  if (missing <= 0 || !_services.questions.openCoinStore.isAnswered() || !hasRoom) return end(true);
  if (!_services.isOnline()) {
    // Whoever has asked stays as they are, and may ask again.
    _waiting = {};
    return _services.questions.showNoNetwork();
  }
  // An older payment may have bought it by then.
  const auto openStore = [this, missing] {
    if (_waiting) _services.questions.openCoinStore(missing);
  };
  const bool isPoor = _waiting->hasPromotion && _services.user.lollipops() < FEW_COINS;
  if (isPoor && _services.questions.offerCoinPromotion(openStore)) return;
  openStore();
}

// The player may be in the store for other coins than those of long ago. They only count when they suffice.
void PurchaseFlowManager::onPaymentEnded(rt::Event& event) {
  const bool isPaid = event.data()["success"].boolean();
  const bool isEnough = isPaid && _waiting && _services.user.lollipops() >= _waiting->cost;
  if (!event.data()["late"].boolean() || isEnough) end(isPaid);
}

// Whoever has only asked, and shown something of their own, hears of it too.
void PurchaseFlowManager::onExit() {
  if (_waiting) return end(false);
  _services.bus.dispatchEventWith(NotificationType::PURCHASE_COMPLETE, false, false);
}

// While the player was in the store, lives or energy may have come by themselves.
void PurchaseFlowManager::leaveOutWhatCame(Purchase& purchase) const {
  if (!purchase.item) return;
  const std::optional<int> missing = missingOf(purchase.item->type, _services.questions);
  if (!missing || *missing >= purchase.amount) return;
  const InAmount ordered(*purchase.item, *missing);
  purchase.amount = *missing;
  purchase.cost = purchase.item->cost();
}

// What follows from a purchase may lead to the next one.
void PurchaseFlowManager::end(bool isWanted) {
  if (!_waiting) return;
  Purchase purchase = *std::exchange(_waiting, std::nullopt);
  if (isWanted) leaveOutWhatCame(purchase);
  const bool isBought = isWanted && ((purchase.item && purchase.amount == 0) || buy(purchase));
  if (purchase.done) purchase.done(isBought);
}

}  // namespace match
