/*
 * Draws rewards by weight from a copy of the pool, and takes each drawn entry out so that it can't
 * come twice.
 */
#include "features/tower/DoorPickState.h"

#include <algorithm>

namespace match {
namespace {

rt::Value rewardOf(const rt::Value& entry) {
  rt::Value reward = rt::Value::object({{"rewardName", entry["rewardName"]}});
  // An entry without "rewardType" has its number under "amount".
  if (!entry.has("rewardType")) {
    reward.set("rewardAmount", entry["amount"]);
    return reward;
  }
  for (const char* key : {"rewardAsset", "rewardType", "rewardAmount"}) reward.set(key, entry[key]);
  return reward;
}

}  // namespace

rt::Value DoorPickState::fill(const rt::Value::List& rewardPool, int doorAmount, bool isGoldenFloor,
                              const Random& random) {
  const char* weight = isGoldenFloor ? "goldenWeight" : "normalWeight";
  rt::Value::List left = rewardPool;
  rt::Value doors = rt::Value::list();
  for (int door = 0; door < doorAmount && !left.empty(); ++door) {
    double total = 0;
    for (const rt::Value& entry : left) total += entry[weight].number();
    double drawn = random() * total;
    // Weights 2, 3 and 5 with a random 0.4: 4 goes down to 2, then to -1, and the second is taken.
    // The search stops short of the last entry, which is thus the fallback, so `taken` can always
    // be read and erased.
    auto taken = std::find_if(left.begin(), left.end() - 1,
                              [&](const rt::Value& entry) { return (drawn -= entry[weight].number()) <= 0; });
    doors.push(rewardOf(*taken));
    left.erase(taken);
  }
  return doors;
}

}  // namespace match
