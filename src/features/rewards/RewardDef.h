#pragma once

#include <chrono>
#include <string>

namespace match {

// One thing of a reward: so many of it, or it for so long. What is shown is just what will be given.
struct RewardDef {
  using Duration = std::chrono::milliseconds;

  // "coins", "unlimited_lives", "costume", or the id of a booster.
  std::string type;
  int amount = 0;
  // Not 0 for what is free for a while.
  Duration time{0};
  // Its picture.
  std::string imageName;
  // As the GrantLedger names it; time counts in seconds there.
  std::string content;

  double quantity() const {
    return time.count() ? std::chrono::duration<double>(time).count() : static_cast<double>(amount);
  }
};

}  // namespace match
