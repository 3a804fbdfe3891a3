#pragma once

#include <functional>

#include "runtime/core/Value.h"

namespace match {

// What lies behind the doors of a floor, each thing once. "rewardPool" of the tower's config says how often
// each of them comes.
class DoorPickState {
 public:
  // From 0 up to but not 1.
  using Random = std::function<double()>;

  // Rewards as {"rewardName", "rewardAmount"}; what is known by more than its name also has its "rewardType"
  // and "rewardAsset". A small pool leaves doors out.
  static rt::Value fill(const rt::Value::List& rewardPool, int doorAmount, bool isGoldenFloor,
                        const Random& random);
};

}  // namespace match
