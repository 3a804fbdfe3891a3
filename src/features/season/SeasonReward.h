#pragma once

#include <string>
#include <vector>

#include "runtime/core/Value.h"

namespace match {

// One reward of a season. It waits at a number of stars: in the row for everybody, or in that of the pass.
struct SeasonReward {
  // `index` is its place in the config, by which it's remembered.
  SeasonReward(const rt::Value& entry, int index, const std::vector<int>& milestones);

  int index;
  std::string rewardName, rewardAsset;
  int amount, requiredStars;
  bool payer;
  // The milestone at which it lies, or -1.
  int level;

  bool isChest() const { return rewardName == "random_piece_chest"; }
  bool isCostume() const { return rewardName == "costume"; }
  // How many are shown of it: one chest, and of a costume no number.
  int getAmount() const { return isChest() ? 1 : isCostume() ? 0 : amount; }
  // As the RewardsManager is told.
  rt::Value rewardObject() const;
};

}  // namespace match
