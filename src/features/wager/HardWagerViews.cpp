// What players see of the wager in a level.

#include "features/Singleton.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/wager/HardWagerManager.h"
#include "features/wager/HardWagerPopup.h"

namespace match {

// The manager is held weakly, so an answer that comes after it has gone still runs `taken` but
// marks nothing. `setTaken` comes first, so `taken` already finds the wager marked.
bool HardWagerManager::offer(const Then& taken) {
  const auto take = [self = rt::Weak<HardWagerManager>(this), taken] {
    if (self) self->setTaken(true);
    taken();
  };
  rt::make<HardWagerPopup>(HardWagerPopup::PROMPT_MODE, RewardsManager::Rewards(), take)->displayPopUp();
  return true;
}

// Turns the stored prize into rewards and shows them in claim mode. The prize stays stored until
// the popup's callback runs, so a player who leaves before that gets it again through
// `onMapShown`.
rt::Ref<HardWagerPopup> HardWagerManager::makePrizePopup(const Then& closed) {
  RewardsManager::Rewards prize;
  for (const rt::Value& won : _prize.items())
    prize.push_back({.type = won["type"].text(),
                     .amount = won["amount"].integer(),
                     .time = RewardDef::Duration(static_cast<int64_t>(won["time"].number())),
                     .imageName = won["imageName"].text()});
  return rt::make<HardWagerPopup>(HardWagerPopup::CLAIM_MODE, prize,
                                  [self = rt::Weak<HardWagerManager>(this), closed] {
                                    if (self) {
                                      // Emptied and stored before `closed` runs, so whatever
                                      // follows finds no prize left to show.
                                      self->_prize = {};
                                      self->store();
                                    }
                                    if (closed) closed();
                                  });
}

bool HardWagerManager::claim(const Then& closed) {
  makePrizePopup(closed)->displayPopUp();
  return true;
}

void HardWagerManager::onMapShown(MapScreen&) {
  // Nothing has to follow here, so `closed` is empty, which is why the callback tests it before
  // the call.
  if (_prize.size() > 0) Singleton::instance().popupFlowManager()->addPopup(makePrizePopup({}));
}

std::optional<LastChance> HardWagerManager::lastChance(bool) {
  // Without a wager taken there is nothing to lose, and the caller gets no value.
  if (!_isTaken) return {};
  return LastChance{.picture = "hardWager_image2",
                    .bodyKey = "hardfirst_areyousure_description",
                    .buttonKey = "hardfirst_areyousure_button",
                    .isHard = true};
}

}  // namespace match
