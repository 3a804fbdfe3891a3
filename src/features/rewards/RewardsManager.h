#pragma once

#include <functional>
#include <string_view>
#include <vector>

#include "app/MathUtil.h"
#include "features/rewards/RewardDef.h"
#include "runtime/core/Object.h"
#include "runtime/core/Value.h"

namespace match {

class GrantLedger;
class LifeManager;
class User;

// What the player gets something for, which happens once. An event that comes again needs another
// `occurrence`, such as the time when it began.
struct Occasion {
  // The type of an event, or whoever else pays.
  std::string source;
  rt::Value occurrence;
  int tier = 0;

  // As the GrantLedger remembers it.
  std::string id() const;
};

// Pays what features promise in their configs, as {"coins": 50, "row_breaker": 2, "unlimited_lives":
// 3600000}:
//
//   const auto promised = rewards.generateRewardsArray(tier["rewards"]);
//   const auto won = rewards.claimRewards({"sweet_race", startTime, 2}, promised, "race_of_sweets");
//   if (!won.empty()) ...
//
// What comes back is the player's and on the disk: time to show it. Nothing comes back for what was paid
// before, so nobody else has to remember that; `isClaimed` tells. What nobody in this game keeps, such as
// costumes where there are none, is neither promised nor paid.
class RewardsManager : public rt::Object {
 public:
  using Rewards = std::vector<RewardDef>;
  // What the number beside "unlimited_lives" means. The tiers are those of `LifeManager::getInfiniteTime`.
  enum class LivesUnit : uint8_t { MILLISECONDS, MINUTES, HOURS, TIER };

  struct Services {
    GrantLedger& ledger;
    User& user;
    const LifeManager& lives;
  };
  explicit RewardsManager(const Services& services);

  // Whoever keeps costumes says what a config means by "torero_3", "torero_all", "torero", "complete" or
  // "any": how the ledger knows it, its picture until it's won, and afterwards. Empty for what can't be
  // given.
  struct CostumeReward {
    std::string content, picture, wonPicture;
  };
  std::function<CostumeReward(const std::string& text)> drawCostume;

  // Draws what is left to chance, "random" boosters and whether a "line_breaker" takes rows or columns.
  Rewards generateRewardsArray(const rt::Value& rewardsData, LivesUnit unit = LivesUnit::MILLISECONDS);
  Rewards claimRewards(const Occasion& occasion, const Rewards& promised, std::string_view eventKey);
  bool isClaimed(const Occasion& occasion) const;

  // The same for those who tell the analysts in their own way, or nothing; see RewardUtil.
  struct Gift {
    std::string id;
    Rewards promised;
    std::function<rt::Value(const RewardDef& reward)> recordOf;
    // For those who tell of their own things; see GrantLedger::Origin. What is paid in one go has one.
    std::string source = {}, bundle = {};
  };
  Rewards grant(const Gift& gift) { return grantAll({gift}).front(); }
  // Many in one go, as the disk takes its time. Answers what came of each.
  std::vector<Rewards> grantAll(const std::vector<Gift>& gifts);
  // What the analysts hear of any event's reward, and what they hear where an event has nothing of its own to
  // tell: with the player's level and balance. Of costumes they hear from the wardrobe.
  rt::Value recordOf(const RewardDef& reward, std::string_view eventKey) const;
  rt::Value recordWithLevel(const RewardDef& reward, std::string_view eventType,
                            std::string_view eventKey) const;
  // The picture of a costume, or a part of one, as it looks once it's the player's.
  void showWon(RewardDef& reward) const;
  // How many the player has of a booster, and how often they have tried their level.
  int balance(const RewardDef& reward) const;
  int roundId() const;
  User& user() const { return _services.user; }

 private:
  RewardDef costumeOf(std::string_view type, const std::string& what) const;
  RewardDef rewardOf(std::string_view type, const rt::Value& value, LivesUnit unit);
  RewardDef::Duration livesTime(double value, LivesUnit unit) const;

  Services _services;
  RandomUtil _random;
};

}  // namespace match
