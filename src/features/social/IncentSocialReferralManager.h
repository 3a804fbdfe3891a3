#pragma once

#include <functional>

#include "app/AbstractPersistableObject.h"
#include "features/events/LiveFeature.h"
#include "runtime/core/Timers.h"

namespace match {

class GameSocialHelper;
class RewardsManager;
class SocialManager;
class User;

// Pays players who invite friends to the game, once in some days. While the offer is open and the player
// connected, a badge on the map tells of it. What players see of it is in IncentSocialReferralViews.cpp.
class IncentSocialReferralManager final : public AbstractPersistableObject<IncentSocialReferralManager>,
                                          public LiveFeature {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.IncentSocialReferralManager";
  // Changed by "incentSocialReferralConfig".
  static inline bool INCENT_SOCIAL_REFERRAL_ENABLE = false;
  static inline int INCENT_SOCIAL_REFERRAL_FRIEND_AMOUNT = 20, INCENT_SOCIAL_REFERRAL_COOL_DOWN_DAYS = 3;
  static inline rt::Value INCENT_SOCIAL_REFERRAL_REWARDS = rt::Value::object({{"coins", 50}});

  struct Services {
    User& user;
    rt::Timers& timers;
    SocialManager& manager;
    GameSocialHelper& helper;
    RewardsManager& rewards;
  };
  explicit IncentSocialReferralManager(Services services) : _services(std::move(services)) {}
  // None without a network of friends.
  static IncentSocialReferralManager* current();

  // `sent` follows once somebody was invited.
  void requestInviteFriends(std::function<void()> sent);
  // The offer is open.
  bool rewardable() const { return _rewardable; }
  // Friends have brought unlimited lives, and the next offer isn't open yet.
  bool unlimitedLivesGifted() const { return _unlimitedLivesGifted; }
  // The picture of what is promised, "rewardTextureName", and how much of it, "rewardAmount"; in minutes for
  // unlimited lives. Absent when the config doesn't say.
  static rt::Value shownReward();
  void addBadge(BadgeLayoutGroup& column) override;

  static std::span<const Field<IncentSocialReferralManager>> fields();

 protected:
  void onCreated() override;

 private:
  bool canShowBadge(bool earlyLogin) const;
  void showBadge(bool earlyLogin = false) const;
  void removeBadge() const;
  void onTick();
  void onInvited();
  void claimRewards();

  const Services _services;
  // Of the map that is shown.
  rt::Weak<BadgeLayoutGroup> _column;
  bool _rewardable = false;
  // Of the last invitation that was paid, in seconds since 1970.
  double _startCoolDownTime = 0;
  bool _unlimitedLivesGifted = false;
};

}  // namespace match
