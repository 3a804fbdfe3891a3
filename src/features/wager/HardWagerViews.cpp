// What players see of the wager in a level.

#include "features/wager/HardWagerManager.h"
#include "features/wager/HardWagerPopup.h"

namespace match {

bool HardWagerManager::offer(const Then& taken) {
  const auto take = [self = rt::Weak<HardWagerManager>(this), taken] {
    if (self) self->_isTaken = true;
    taken();
  };
  rt::make<HardWagerPopup>(HardWagerPopup::PROMPT_MODE, RewardsManager::Rewards(), take)->displayPopUp();
  return true;
}

bool HardWagerManager::claim(const Then& closed) const {
  rt::make<HardWagerPopup>(HardWagerPopup::CLAIM_MODE, _prize, closed)->displayPopUp();
  return true;
}

std::optional<LastChance> HardWagerManager::lastChance(bool) {
  if (!_isTaken) return {};
  return LastChance{.picture = "hardWager_image2",
                    .bodyKey = "hardfirst_areyousure_description",
                    .buttonKey = "hardfirst_areyousure_button",
                    .isHard = true};
}

}  // namespace match
