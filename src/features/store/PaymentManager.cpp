#include "features/store/PaymentManager.h"

#include <algorithm>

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

}  // namespace

void PaymentManager::onCreated() {
  _services.purchases.on<&PaymentManager::onFulfilled>(PurchaseService::FULFILLED, *this);
  _services.purchases.on<&PaymentManager::onFailed>(PurchaseService::FAILED, *this);
  _services.bus.on<&PaymentManager::onSecond>(NotificationType::SECOND_PASSED, *this);
}

void PaymentManager::request(const AbstractStoreObject& pack) {
  rt::Value waiting = _promises[pack.sku].isList() ? _promises[pack.sku] : rt::Value::list();
  waiting.push(rt::Value::object({{"contents", _store.contentsOf(pack)},
                                  {"custom", _store.isCustom(pack.sku)},
                                  {"settles", pack.settles}}));
  if (waiting.size() > MOST_PROMISES) waiting.removeAt(0);
  _promises.set(pack.sku, waiting);
  storeNow();
  if (_services.lockRotation) _services.lockRotation(true);
  _requested = pack.sku;
  _patience = 0;
  _services.purchases.request(pack.sku);
}

void PaymentManager::complete(bool isPaid, const rt::Value& outcome) {
  if (!std::exchange(_requested, {}).empty() && _services.lockRotation) _services.lockRotation(false);
  rt::Value data = outcome.clone();
  data.set("success", isPaid);
  _services.bus.dispatchEventWith(NotificationType::CURRENCY_PURCHASE_COMPLETED, false, data);
}

// Those that pass while the platform's own window is open don't count.
void PaymentManager::onSecond() {
  if (!_requested.empty() && ++_patience >= PurchaseService::PATIENCE)
    complete(false, rt::Value::object({{"sku", _requested}}));
}

void PaymentManager::onFailed(rt::Event& event) {
  rt::Value waiting = _promises[event.data()["sku"].text()];
  if (waiting.isList() && waiting.size() > 0) {
    waiting.removeAt(waiting.size() - 1);
    store();
  }
  complete(false, event.data());
}

void PaymentManager::onFulfilled(rt::Event& event) {
  const rt::Value outcome = event.data();
  const std::string transaction = outcome["transaction"].text(), sku = outcome["sku"].text();
  const bool isNew = !_services.ledger.isPaid(idOf(transaction));
  const rt::Value contents = isNew ? deliver(transaction, sku) : rt::Value();
  if (isNew && !contents) return;
  if (_paid.has(transaction)) {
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

rt::Value PaymentManager::deliver(const std::string& transaction, const std::string& sku) {
  const StoreManager::Item pack = _store.getStoreObjectBySku(sku);
  const rt::Value promise = takePromise(sku);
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

rt::Value PaymentManager::takePromise(const std::string& sku) {
  rt::Value waiting = _promises[sku];
  // Older releases have kept the last one alone.
  if (!waiting.isList()) {
    _promises.remove(sku);
    return waiting;
  }
  if (waiting.size() == 0) return {};
  size_t best = 0;
  for (size_t i = 1; i < waiting.size(); ++i)
    if (worth(waiting[i]["contents"]) > worth(waiting[best]["contents"])) best = i;
  const rt::Value promise = waiting[best];
  waiting.removeAt(best);
  return promise;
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
  if (blob["promises"].isObject()) _promises = blob["promises"].clone();
  if (blob["owed"].isObject()) _owed = blob["owed"].clone();
  if (blob["paid"].isObject()) _paid = blob["paid"].clone();
}

}  // namespace match
