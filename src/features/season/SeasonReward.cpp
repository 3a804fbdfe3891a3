/*
 * Reads one reward from its config entry, finds its milestone and puts it in the form in which it
 * is granted.
 */
#include "features/season/SeasonReward.h"

#include <algorithm>

namespace match {

SeasonReward::SeasonReward(const rt::Value& entry, int index, const std::vector<int>& milestones)
    : index(index),
      rewardName(entry["rewardName"].text()),
      rewardAsset(entry["rewardAsset"].text()),
      amount(entry["amount"].integer()),
      requiredStars(entry["requiredStars"].integer()),
      payer(entry["payer"].boolean()) {
  // Only an exact match counts: with milestones 10, 25 and 45, 25 stars give level 1 and 30 give
  // -1.
  const auto found = std::find(milestones.begin(), milestones.end(), requiredStars);
  level = found == milestones.end() ? -1 : static_cast<int>(found - milestones.begin());
}

rt::Value SeasonReward::rewardObject() const {
  // A costume is named by a text, its asset with "_all" behind it, and everything else by a
  // number.
  const rt::Value value = isCostume() ? rt::Value(rewardAsset + "_all") : rt::Value(getAmount());
  return rt::Value::object({{rewardName, value}});
}

}  // namespace match
