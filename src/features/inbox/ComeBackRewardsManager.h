#pragma once

#include <optional>
#include <string_view>

#include "features/inbox/AbstractMessage.h"

namespace match {

struct LocalNotificationDef;

// Coins for who connects on the first day and comes back on the next. Their message leads the inbox until
// it's taken.
class ComeBackRewardsManager : public rt::Object {
 public:
  static constexpr int COME_BACK_TIME = 24 * 60 * 60;
  static constexpr std::string_view COME_BACK_REWARDS = "come_back_rewards";

  ComeBackRewardsManager(User& user, RewardsManager& rewards) : _user(user), _rewards(rewards) {}

  // None while nothing is due.
  rt::Ref<AbstractMessage> getInboxMessage() const;
  bool validForRewards() const { return isOpen() && secondsSinceInstall() > COME_BACK_TIME; }
  // A reminder would tell of them, in so many milliseconds.
  bool hasNotification() const { return isOpen() && secondsSinceInstall() < COME_BACK_TIME; }
  int getScheduleTime() const { return (COME_BACK_TIME - secondsSinceInstall()) * 1000; }
  // The one of the type "come_back_rewards_25" speaks of so many coins. Any other comes when it says, or
  // never with -1.
  std::optional<double> getReminderDelay(const LocalNotificationDef& reminder) const;
  static int amount();
  // Empty when the player has got them; else the key of the text that says why not.
  std::string_view tryGetRewards(bool isOnline);

 private:
  bool isOpen() const;
  int secondsSinceInstall() const;

  User& _user;
  RewardsManager& _rewards;
};

}  // namespace match
