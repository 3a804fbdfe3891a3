#pragma once

#include <map>
#include <string>

#include "gs/currency/Wallet.h"
#include "gs/di/Injector.h"
#include "gs/ops/StateManager.h"
#include "gs/persist/Persistence.h"
#include "gs/system/Environment.h"

namespace gs {

// The coins of an older release: those from before it, free ones and bought ones. A device that has none is
// told so, and isn't searched again.
class CoinsCurrencyV1 : public rt::Object, public Persistable {
 public:
  explicit CoinsCurrencyV1(Persistence& persistence) : _persistence(persistence) {}

  bool containsData() const { return !_coins.isNone(); }
  int32_t getLegacyBalance() const { return _coins["cl"].integer(); }
  int32_t getFreeBalance() const { return _coins["cf"].integer(); }
  int32_t getPurchasedBalance() const { return _coins["cp"].integer(); }

  std::string_view persistableName() const override { return "com.orvo.gs.currency.CoinsCurrency"; }
  uint32_t persistableVersion() const override { return 0; }
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;
  rt::Value persist(std::string_view key) override;

 protected:
  void onCreated() override { _persistence.registerSource(*this); }

 private:
  Persistence& _persistence;
  rt::Value _coins;
};

// Its currencies are those of the player's state ("wallet") and of the descriptor's first state. From then on
// the device's own balances count.
class PersistableWallet : public Wallet, public Lifecycle {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  PersistableWallet(rt::Ref<StateManager> state, rt::Ref<MandatoryPersistence> persistence,
                    rt::Ref<Environment> environment)
      : _state(std::move(state)),
        _persistence(std::move(persistence)),
        _environment(std::move(environment)) {}

  void onStartup() override;
  rt::Ref<Currency> getCurrency(std::string_view type) const override;

 private:
  void createCurrency(const std::string& type, rt::Value initialData);

  rt::Ref<StateManager> _state;
  rt::Ref<MandatoryPersistence> _persistence;
  rt::Ref<Environment> _environment;
  rt::Ref<CoinsCurrencyV1> _olderCoins;
  std::map<std::string, rt::Ref<Currency>, std::less<>> _currencies;
};

}  // namespace gs
