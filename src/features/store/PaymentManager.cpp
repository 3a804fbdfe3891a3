#include "features/store/PaymentManager.h"

#include "app/NotificationType.h"
#include "features/profile/User.h"
#include "features/rewards/GrantLedger.h"
#include "features/store/StoreManager.h"
#include "gs/core/Logger.h"
#include "gs/persist/RemoteStore.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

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
  _promises.set(pack.sku, rt::Value::object({{"contents", _store.contentsOf(pack)},
                                             {"custom", _store.isCustom(pack.sku)}}));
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
  complete(false, event.data());
}

void PaymentManager::onFulfilled(rt::Event& event) {
  const rt::Value outcome = event.data();
  const std::string transaction = outcome["transaction"].text(), sku = outcome["sku"].text();
  const bool isNew = !_services.ledger.isPaid(idOf(transaction));
  const rt::Value contents = isNew ? deliver(transaction, sku) : rt::Value();
  if (isNew && !contents) return;
  _store.rememberPaid(sku, _promises[sku]["custom"].boolean());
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
  const rt::Value promise = _promises[sku];
  if (!promise && !pack) {
    rt::logError(sku, " was paid, but isn't in the catalogue; it waits for one that has it");
    return {};
  }
  const rt::Value contents = promise ? promise["contents"] : _store.contentsOf(*pack);
  const int coins = _services.user.lollipops();
  give(transaction, contents, 0);
  gs::getLogger("audit.iap")
      .info("fulfillment(%s, %s, %s, %s)", pack ? pack->type : sku, coins,
            pack ? pack->amount : contents["coins"].integer(), _services.user.lollipops());
  _store.tellPaid(sku, contents, transaction);
  return contents;
}

// The rest is written together with the ledger's row, so nothing is given and owed at once.
void PaymentManager::give(const std::string& transaction, const rt::Value& contents, int part) {
  rt::Value now = rt::Value::object(), later = rt::Value::object();
  for (const auto& [content, amount] : contents.members())
    if (!_services.ledger.addFitting(now, content, rt::toNumber(amount))) later.set(content, amount);
  if (part > 0 && now.size() == 0) return;
  _owed.set(transaction,
            later.size() > 0 ? rt::Value::object({{"contents", later}, {"part", part + 1}}) : rt::Value());
  store();
  _services.ledger.pay(idOf(transaction, part), now, "purchase");
}

void PaymentManager::giveWhatIsOwed() {
  const rt::Value owed = _owed.clone();
  for (const auto& [transaction, rest] : owed.members())
    give(transaction, rest["contents"], rest["part"].integer());
}

rt::Value PaymentManager::persist(std::string_view) {
  return rt::Value::object({{"promises", _promises}, {"owed", _owed}});
}

void PaymentManager::recover(std::string_view, uint32_t, const rt::Value& blob) {
  if (blob["promises"].isObject()) _promises = blob["promises"].clone();
  if (blob["owed"].isObject()) _owed = blob["owed"].clone();
}

}  // namespace match
