#pragma once

#include <string>

#include "gs/core/Logger.h"
#include "gs/currency/Wallet.h"
#include "gs/persist/Persistence.h"

namespace gs {

class PersistableCurrency : public Currency, public Persistable {
 public:
  // Begins with {"legacy", "soft", "hard", "m", "d"}, unless something was saved: "m" tells of a balance that
  // was brought along, "d" is the game's own.
  PersistableCurrency(rt::Ref<Persistence> persistence, std::string_view type, const rt::Value& initialData);

  bool migrate(int32_t amount) override;
  void add(int32_t amount, std::string_view source) override;
  bool consume(int32_t amount) override;
  int32_t balance(std::string_view source = {}) const override;
  rt::Value data() override;
  void save() override { _persistence->persist(*this); }

  std::string_view persistableName() const override { return _key; }
  uint32_t persistableVersion() const override { return 0; }
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;
  rt::Value persist(std::string_view key) override;

 protected:
  void onCreated() override { _persistence->registerSource(*this); }

 private:
  struct Handler {
    std::string_view source;
    int32_t balance = 0;
  };
  // An APIError when there is no such source.
  size_t placeOf(std::string_view source) const;

  rt::Ref<Persistence> _persistence;
  const std::string _type, _key;
  // In the order in which they are spent.
  Handler _handlers[3] = {{CurrencySource::LEGACY}, {CurrencySource::HARD}, {CurrencySource::SOFT}};
  bool _isMigrated = false;
  rt::Value _data = nullptr;
  Logger _logger{"com.orvo.gs.currency.PersistableCurrency"}, _audit{"audit.currency"};
};

}  // namespace gs
