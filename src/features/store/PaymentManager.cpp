#include "features/store/PaymentManager.h"

#include <algorithm>

#include "app/MathUtil.h"
#include "app/NotificationType.h"
#include "features/profile/User.h"
#include "features/rewards/GrantLedger.h"
#include "features/store/StoreManager.h"
#include "gs/core/Logger.h"
#include "gs/persist/RemoteStore.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

// Of one pack; who has asked in vain that often hardly waits for the first.
constexpr size_t MOST_PROMISES = 20;

std::string idOf(const std::string& transaction, int part = 0) {
  return part ? rt::join("purchase/", transaction, '/', part) : "purchase/" + transaction;
}

// Tells a request from all others, also from those of an earlier installation.
std::string newOrder() {
  constexpr double MOST = 1e15;
  return std::to_string(static_cast<int64_t>(MathUtil::random(false) * MOST));
}

}  // namespace

void PaymentManager::onCreated() {
  _services.purchases.on<&PaymentManager::onFulfilled>(PurchaseService::FULFILLED, *this);
  _services.purchases.on<&PaymentManager::onFailed>(PurchaseService::FAILED, *this);
  _services.bus.on<&PaymentManager::onSecond>(NotificationType::SECOND_PASSED, *this);
  // There may be room by now, and the next start be weeks away.
  _services.bus.on<&PaymentManager::giveWhatIsOwed>(NotificationType::MAP_ACTIVATED, *this);
}

void PaymentManager::request(const AbstractStoreObject& pack) {
  const std::string order = newOrder();
  const bool isCustom = _store.isCustom(pack.sku), isOwned = _store.isOwned(pack);
  rt::Value waiting = _promises[pack.sku].isList() ? _promises[pack.sku] : rt::Value::list();
  waiting.push(rt::Value::object({{"order", order},
                                  {"contents", _store.contentsOf(pack)},
                                  {"custom", isCustom},
                                  {"settles", pack.settles}}));
  if (waiting.size() > MOST_PROMISES) waiting.removeAt(0);
  _promises.set(pack.sku, waiting);
  _awaited = rt::Value::object({{"sku", pack.sku}, {"order", order}, {"custom", isCustom}});
  _patience = 0;
  // The offer may have stood open while the player got it elsewhere. Or the disk is full: who paid now would
  // get what the catalogue says, if the game ended meanwhile.
  if (isOwned || (isKept() && !storeNow())) {
    takePromise(pack.sku, order);
    store();
    rt::Value refusal = _awaited.clone();
    refusal.set("cancelled", false);
    return complete(false, refusal);
  }
  if (_services.lockRotation) _services.lockRotation(true);
  _services.purchases.dispatchEventWith(PurchaseService::REQUESTED, false,
                                        rt::Value::object({{"sku", pack.sku}}));
  gs::RemoteStore::whenSafe([self = rt::Weak<PaymentManager>(this), sku = pack.sku, order] {
    if (self) self->askForPayment(sku, order);
  });
}

// The player may have given up by then, or asked for something else.
void PaymentManager::askForPayment(const std::string& sku, const std::string& order) {
  if (_awaited["order"] == order) {
    _orders.insert(order);
    return _services.purchases.request(sku, order);
  }
  takePromise(sku, order);
  store();
}

void PaymentManager::complete(bool isPaid, const rt::Value& outcome) {
  rt::Value data = outcome.clone();
  const bool isAwaited = _awaited && _awaited["order"] == outcome["order"];
  if (isAwaited) {
    _awaited = {};
    if (_services.lockRotation) _services.lockRotation(false);
  }
  data.set("success", isPaid);
  data.set("late", !isAwaited);
  _services.bus.dispatchEventWith(NotificationType::CURRENCY_PURCHASE_COMPLETED, false, data);
}

// Those that pass while the platform's own window is open don't count.
void PaymentManager::onSecond() {
  if (_awaited && ++_patience >= PurchaseService::PATIENCE) complete(false, rt::Value(_awaited));
}

void PaymentManager::onFailed(rt::Event& event) {
  rt::Value refusal = event.data().clone();
  const std::string order = refusal["order"].text();
  // Nobody knows which one of an older release was refused, and another may still be paid.
  const rt::Value promise = order.empty() ? rt::Value() : takePromise(refusal["sku"].text(), order);
  if (promise) store();
  refusal.set("custom", promise["custom"].boolean());
  complete(false, refusal);
}

void PaymentManager::onFulfilled(rt::Event& event) {
  rt::Value outcome = event.data().clone();
  const std::string transaction = outcome["transaction"].text(), sku = outcome["sku"].text();
  const bool isNew = !_services.ledger.isPaid(idOf(transaction));
  const rt::Value contents = isNew ? deliver(outcome) : rt::Value();
  if (isNew && !contents) return;
  if (_paid.has(transaction)) {
    outcome.set("custom", _paid[transaction]);
    _store.rememberPaid(sku, _paid[transaction].boolean());
    _paid.remove(transaction);
  }
  // Otherwise the next start hears of it again, and knows it.
  if (storeNow())
    gs::RemoteStore::whenSafe([self = rt::Weak<PaymentManager>(this), transaction] {
      if (self) self->_services.purchases.finish(transaction);
    });
  if (!isNew) return;
  if (const StoreManager::Item pack = _store.getStoreObjectBySku(sku)) {
    _services.bus.dispatchEventWith(NotificationType::PURCHASE_SUCCESS, false,
                                    rt::Value::object({{"storeObject", pack},
                                                       {"transaction", transaction},
                                                       {"vendor", _services.purchases.vendor()},
                                                       {"answer", outcome},
                                                       {"contents", contents}}));
  }
  complete(true, outcome);
}

rt::Value PaymentManager::deliver(const rt::Value& answer) {
  const std::string transaction = answer["transaction"].text(), sku = answer["sku"].text();
  const StoreManager::Item pack = _store.getStoreObjectBySku(sku);
  const rt::Value promise = takePromise(sku, answer["order"].text());
  if (!promise && !pack) {
    rt::logError(sku, " was paid, but isn't in the catalogue; it waits for one that has it");
    return {};
  }
  const rt::Value contents = promise ? promise["contents"] : _store.contentsOf(*pack);
  const int coins = _services.user.lollipops();
  rt::Value all = contents.clone();
  if (const std::string settled = promise["settles"].text(); !settled.empty()) all.set(settled, 1);
  _paid.set(transaction, promise["custom"].boolean());
  give(transaction, sku, all, 0);
  gs::getLogger("audit.iap")
      .info("fulfillment(%s, %s, %s, %s)", pack ? pack->type : sku, coins,
            pack ? pack->amount : contents["coins"].integer(), _services.user.lollipops());
  _store.tellPaid(sku, contents, transaction);
  return contents;
}

// Those of older releases have no order, and neither have the answers to them: the dearest holds then.
rt::Value PaymentManager::takePromise(const std::string& sku, const std::string& order) {
  rt::Value waiting = _promises[sku];
  size_t best = waiting.size();
  for (size_t i = 0; i < waiting.size(); ++i) {
    if (waiting[i]["order"].text() != order) continue;
    if (best == waiting.size() || worth(waiting[i]["contents"]) > worth(waiting[best]["contents"])) best = i;
  }
  if (best == waiting.size()) return {};
  const rt::Value promise = waiting[best];
  waiting.removeAt(best);
  return promise;
}

double PaymentManager::onItsWay(std::string_view content) const {
  double sum = 0;
  for (const auto& [sku, waiting] : _promises.members())
    for (const rt::Value& promise : waiting.items())
      if (_orders.contains(promise["order"].text())) sum += promise["contents"][content].number();
  return sum;
}

// How many things there are that coins don't buy, and how many coins all the others cost.
std::pair<int, double> PaymentManager::worth(const rt::Value& contents) const {
  int priceless = 0;
  double coins = 0;
  for (const auto& [content, amount] : contents.members()) {
    const size_t colon = std::min(content.find(':'), content.size());
    const std::string kind = content.substr(0, colon),
                      name = content.substr(std::min(colon + 1, content.size()));
    StoreManager::Item thing = _store.getStoreItem(kind, name);
    // What is free for a time is sold by its own name.
    if (!thing) thing = _store.getStoreItem(name);
    if (content == "coins")
      coins += amount.number();
    else if (thing && !thing->isForMoney())
      coins += thing->price_per_unit * amount.number();
    else
      ++priceless;
  }
  return {priceless, coins};
}

// The rest is written together with the ledger's row, so nothing is given and owed at once.
void PaymentManager::give(const std::string& transaction, const std::string& sku, const rt::Value& contents,
                          int part) {
  rt::Value now = rt::Value::object(), later = rt::Value::object();
  for (const auto& [content, amount] : contents.members())
    if (!_services.ledger.addFitting(now, content, rt::toNumber(amount))) later.set(content, amount);
  if (part > 0 && now.size() == 0) return;
  _owed.set(transaction, later.size() > 0
                             ? rt::Value::object({{"contents", later}, {"part", part + 1}, {"sku", sku}})
                             : rt::Value());
  store();
  _services.ledger.pay(idOf(transaction, part), now, "purchase", {sku, sku});
}

void PaymentManager::giveWhatIsOwed() {
  const rt::Value owed = _owed.clone();
  for (const auto& [transaction, rest] : owed.members())
    give(transaction, rest["sku"].text(), rest["contents"], rest["part"].integer());
}

rt::Value PaymentManager::persist(std::string_view) {
  return rt::Value::object({{"promises", _promises}, {"owed", _owed}, {"paid", _paid}});
}

void PaymentManager::recover(std::string_view, uint32_t, const rt::Value& blob) {
  // Older releases have kept the last one of each pack alone.
  for (const auto& [sku, waiting] : blob["promises"].members())
    _promises.set(sku, waiting.isObject() ? rt::Value::list({waiting}) : waiting.clone());
  if (blob["owed"].isObject()) _owed = blob["owed"].clone();
  if (blob["paid"].isObject()) _paid = blob["paid"].clone();
}

}  // namespace match
