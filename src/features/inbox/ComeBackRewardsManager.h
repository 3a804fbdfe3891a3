#pragma once

#include <functional>

#include "features/inbox/AbstractMessage.h"

namespace match {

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
  static int amount();
  bool tryGetRewards();

 private:
  bool isOpen() const;
  int secondsSinceInstall() const;

  User& _user;
  RewardsManager& _rewards;
};

}  // namespace match
