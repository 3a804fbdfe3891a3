#pragma once

#include <string>

#include "features/promotions/CustomerRelationshipEvent.h"
#include "features/rewards/RewardsManager.h"

namespace match {

class Singleton;

// Gives what promotions promise: lists of things with a "type", a "subtype" or a "powerup", and an "amount".
// It's on the disk before anybody hears of it, and one that may be taken so many times is never paid more
// often.
class PromotionGifts {
 public:
  explicit PromotionGifts(Singleton& game) : _game(game) {}

  struct Outcome {
    // The player has it, now or from before.
    bool isDone = false;
    // For GiftReceivedFromCRMPopup.
    rt::Value given = rt::Value::list();
  };
  Outcome give(const promotions::CustomerRelationshipEvent& event, const rt::Value& items);
  // For a code, once.
  bool hasGivenFor(const std::string& code) const;
  rt::Value giveFor(const std::string& code, const rt::Value& items);

  // As they are shown: coins first, each with its kind as "subtype".
  static rt::Value sorted(const rt::Value& items);

 private:
  RewardsManager::Rewards promisedBy(const rt::Value& items) const;
  // Without a source the analysts hear nothing.
  rt::Value pay(const std::string& id, const RewardsManager::Rewards& promised, const std::string& source);
  rt::Value recordOf(const RewardDef& reward, const std::string& source) const;
  void tell(const RewardDef& reward, const std::string& source) const;

  Singleton& _game;
};

}  // namespace match
