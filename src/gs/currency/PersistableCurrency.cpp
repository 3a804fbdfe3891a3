#include "gs/currency/PersistableCurrency.h"

#include <algorithm>
#include <limits>

#include "gs/core/APIError.h"

namespace gs {
namespace {

constexpr int64_t MOST = std::numeric_limits<int32_t>::max();

int32_t atMost(int64_t balance) {
  return static_cast<int32_t>(std::min(balance, MOST));
}

}  // namespace

PersistableCurrency::PersistableCurrency(rt::Ref<Persistence> persistence, std::string_view type,
                                         const rt::Value& initialData)
    : _persistence(std::move(persistence)), _type(type), _key("currency_" + _type) {
  recover(_key, 0, initialData);
}

size_t PersistableCurrency::placeOf(std::string_view source) const {
  const auto* found = std::ranges::find(_handlers, source, &Handler::source);
  if (found == std::end(_handlers))
    throw APIError("Invalid currency source '%s' for type '%s'", source, _type);
  return static_cast<size_t>(found - _handlers);
}

int32_t PersistableCurrency::balance(std::string_view source) const {
  if (!source.empty()) return _handlers[placeOf(source)].balance;
  int64_t total = 0;
  for (const Handler& each : _handlers) total += each.balance;
  return atMost(total);
}

bool PersistableCurrency::migrate(int32_t amount) {
  if (_isMigrated) return false;
  if (balance(CurrencySource::LEGACY) > 0) {
    _logger.error("wrong migration state");
    return false;
  }
  if (amount <= 0) {
    _logger.warn("trying to migrate an invalid amount: %d", amount);
    return false;
  }
  _handlers[placeOf(CurrencySource::LEGACY)].balance = amount;
  _isMigrated = true;
  save();
  _audit.info("migrate(%s)", amount);
  return true;
}

void PersistableCurrency::add(int32_t amount, std::string_view source) {
  if (amount <= 0) throw APIError("trying to add an invalid amount: %d (%s)", amount, source);
  if (source == CurrencySource::LEGACY) throw APIError("use 'migrate' method to modify legacy balance");
  Handler& into = _handlers[placeOf(source)];
  const int32_t before = into.balance;
  into.balance = atMost(int64_t{before} + amount);
  save();
  _audit.info("add(%s, %s, %s, %s, %s)", source, _type, before, amount, into.balance);
}

bool PersistableCurrency::consume(int32_t amount) {
  if (amount < 0 || amount > balance()) {
    _logger.warn("not enough balance to consume (%d, %d)", amount, balance());
    return false;
  }
  std::string entries;
  int32_t due = amount;
  for (Handler& each : _handlers) {
    if (due == 0 || each.balance == 0) continue;
    const int32_t taken = std::min(due, each.balance);
    if (!entries.empty()) entries += ',';
    entries += sprintf("[%s, %s, %s, %s, %s]", each.source, _type, each.balance, due, each.balance - taken);
    each.balance -= taken;
    due -= taken;
  }
  save();
  _audit.info("consume(%s)", entries);
  return true;
}

rt::Value PersistableCurrency::data() {
  if (_data.isNone()) _data = rt::Value::object();
  return _data;
}

void PersistableCurrency::recover(std::string_view, uint32_t, const rt::Value& blob) {
  for (Handler& each : _handlers) each.balance = std::max(blob[each.source].integer(), 0);
  _isMigrated = static_cast<bool>(blob["m"]);
  _data = blob["d"].isObject() ? blob["d"].clone() : rt::Value(nullptr);
}

rt::Value PersistableCurrency::persist(std::string_view) {
  rt::Value blob = rt::Value::object({{"m", _isMigrated}, {"d", _data}});
  for (const Handler& each : _handlers) blob.set(each.source, each.balance);
  return blob;
}

}  // namespace gs
