#include "gs/currency/PersistableWallet.h"

#include "gs/currency/PersistableCurrency.h"
#include "gs/di/Service.h"

namespace gs {

void CoinsCurrencyV1::recover(std::string_view, uint32_t, const rt::Value& blob) {
  if (!blob["evaluated"]) _coins = blob;
}

rt::Value CoinsCurrencyV1::persist(std::string_view) {
  return containsData() ? _coins : rt::Value::object({{"evaluated", true}});
}

const rt::Class& PersistableWallet::type() {
  static const rt::Class& type = service<PersistableWallet, StateManager, MandatoryPersistence, Environment>(
      "com.orvo.gs.currency.PersistableWallet");
  return type;
}
RT_CLASS(PersistableWallet)

void PersistableWallet::onStartup() {
  const rt::Value own = _state->userState()["wallet"],
                  first = _environment->startupInfo()["state0"]["wallet"];
  for (const auto& [type, data] : own.members()) createCurrency(type, data);
  for (const auto& [type, data] : first.members())
    if (!own.has(type)) createCurrency(type, data);
  const std::string coins(CurrencyType::COINS);
  if (!_currencies.contains(coins)) createCurrency(coins, rt::Value::object());
}

void PersistableWallet::createCurrency(const std::string& type, rt::Value initialData) {
  if (type == CurrencyType::COINS) {
    _olderCoins = rt::make<CoinsCurrencyV1>(*_persistence);
    if (_olderCoins->containsData())
      initialData = rt::Value::object({{"legacy", _olderCoins->getLegacyBalance()},
                                       {"soft", _olderCoins->getFreeBalance()},
                                       {"hard", _olderCoins->getPurchasedBalance()}});
  }
  _currencies.emplace(type, rt::make<PersistableCurrency>(_persistence, type, initialData));
}

rt::Ref<Currency> PersistableWallet::getCurrency(std::string_view type) const {
  const auto found = _currencies.find(type);
  return found == _currencies.end() ? nullptr : found->second;
}

}  // namespace gs
