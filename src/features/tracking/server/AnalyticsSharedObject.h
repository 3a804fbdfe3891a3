#pragma once

#include <set>
#include <string>
#include <utility>
#include <vector>

#include "runtime/system/KeyValueFile.h"
#include "runtime/system/System.h"

namespace match {

// What the analysts' server hasn't confirmed yet, in the order in which it happened. It is kept before it's
// sent, so that it outlives the game, and only this device can read it: there are names and receipts in it.
class AnalyticsSharedObject final : public rt::Object {
 public:
  // More aren't kept in one run, until some have arrived.
  static constexpr int MOST = 150;
  using Keys = std::vector<std::string>;

  explicit AnalyticsSharedObject(rt::System& system);

  // These are on their way.
  Keys add(const rt::Value::List& records);
  void onArrived(const Keys& keys);
  void onFailed(const Keys& keys);
  // Those that aren't on their way: from now on they are.
  std::vector<std::pair<std::string, rt::Value>> takeWaiting();

 private:
  // Games of long ago kept them among the device's own secrets.
  void migrate(const rt::KeyValueFile& old);

  rt::KeyValueFile _store;
  std::set<std::string, std::less<>> _underWay;
  int _last = 0, _budget = 0;
};

}  // namespace match
