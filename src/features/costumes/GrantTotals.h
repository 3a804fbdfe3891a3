#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <utility>

#include "features/rewards/GrantLedger.h"

namespace match {

// For things that turn into others when they come, as a part that the player has already turns into energy.
// The ledger works out all balances before it sets the first one, and those would overwrite each other. So
// the balance is how much has ever been granted, and only what is new changes anything.
class GrantTotals {
 public:
  // `hasRoom` says whether so much more can be taken, `take` does so; neither tells anybody.
  GrantLedger::Account account(std::string kind,
                               std::function<bool(std::string_view name, int amount)> hasRoom,
                               std::function<void(std::string_view name, int amount)> take,
                               std::function<void(std::string_view how)> tell) {
    const auto keyOf = [kind = std::move(kind)](std::string_view name) { return rt::join(kind, ':', name); };
    return {[this, keyOf, hasRoom = std::move(hasRoom)](std::string_view name, double amount) {
              const int more = static_cast<int>(amount);
              return hasRoom(name, more) ? rt::Value(values[keyOf(name)].number() + more) : rt::Value();
            },
            [this, keyOf, take = std::move(take)](std::string_view name, const rt::Value& balance) {
              const std::string key = keyOf(name);
              const int more = static_cast<int>(balance.number() - values[key].number());
              values.set(key, balance);
              if (more != 0) take(name, more);
            },
            [tell = std::move(tell)](std::string_view, double, std::string_view how) { tell(how); }};
  }

  // To be kept with what they have changed.
  rt::Value values = rt::Value::object();
};

}  // namespace match
