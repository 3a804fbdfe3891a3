#include "features/social/IncentSocialReferralManager.h"

#include "config/InitGameConfig.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "features/profile/User.h"
#include "features/rewards/RewardsManager.h"
#include "features/social/GameSocialHelper.h"
#include "features/social/SocialDataManager.h"
#include "features/social/SocialManager.h"

namespace match {

std::span<const Field<IncentSocialReferralManager>> IncentSocialReferralManager::fields() {
  using Me = IncentSocialReferralManager;
  static constexpr Field<Me> all[] = {field<&Me::_rewardable>("_rewardable"),
                                      field<&Me::_startCoolDownTime>("_startCoolDownTime"),
                                      field<&Me::_unlimitedLivesGifted>("_unlimitedLivesGifted")};
  return all;
}

void IncentSocialReferralManager::onCreated() {
  Object::onCreated();
  constexpr ModelManager::Name CONFIG = ModelManager::INCENT_SOCIAL_REFERRAL_CONFIG;
  // A config never ends it.
  ConfigSetting::add({CONFIG, "enabled", &INCENT_SOCIAL_REFERRAL_ENABLE, ConfigSetting::Rule::UNLESS_ZERO});
  ConfigSetting::add({CONFIG, "friendAmount", &INCENT_SOCIAL_REFERRAL_FRIEND_AMOUNT});
  ConfigSetting::add({CONFIG, "coolDownDays", &INCENT_SOCIAL_REFERRAL_COOL_DOWN_DAYS});
  ConfigSetting::add({CONFIG, "rewards", &INCENT_SOCIAL_REFERRAL_REWARDS});
  _services.user.services().questions.isReferralRewarded.answer(*this,
                                                                [this] { return _unlimitedLivesGifted; });
  // The player isn't connected yet when a login is told of.
  _services.manager.on(SocialEventType::LOGIN, *this, [this](rt::Event&) { showBadge(true); });
  _services.manager.on<&IncentSocialReferralManager::removeBadge>(SocialEventType::LOGOUT, *this);
  _services.timers.every(1, *this, [this] { onTick(); });
}

bool IncentSocialReferralManager::canShowBadge(bool earlyLogin) const {
  return INCENT_SOCIAL_REFERRAL_ENABLE && _rewardable && (earlyLogin || _services.manager.connected());
}

void IncentSocialReferralManager::onTick() {
  if (_rewardable) return;
  const double now = static_cast<double>(TimeFormat::timestamp(_services.timers.clock()));
  // Saved while the clock was ahead: it counts from now on.
  if (_startCoolDownTime > now) {
    _startCoolDownTime = now;
    store();
  }
  if (now - _startCoolDownTime <= INCENT_SOCIAL_REFERRAL_COOL_DOWN_DAYS * TimeFormat::SECOND_IN_A_DAY) return;
  _rewardable = true;
  _unlimitedLivesGifted = false;
  store();
  showBadge();
}

void IncentSocialReferralManager::requestInviteFriends(std::function<void()> sent) {
  GameSocialHelper::Texts ids;
  for (const rt::Value& each : _services.manager.data().invitableFriends().getInvitableFriends().items())
    if (std::ssize(ids) < INCENT_SOCIAL_REFERRAL_FRIEND_AMOUNT) ids.push_back(each["id"].text());
  if (ids.empty()) return;
  _services.helper.sendGameRequest(
      GameSocialHelper::RQ_TYPE_INVITE, ids, {},
      [self = rt::Weak<IncentSocialReferralManager>(this), sent = std::move(sent)](const rt::Value&) {
        if (self) self->onInvited();
        if (sent) sent();
      });
}

// Another invitation may have been on its way.
void IncentSocialReferralManager::onInvited() {
  if (!_rewardable) return;
  claimRewards();
  _rewardable = false;
  _startCoolDownTime = static_cast<double>(TimeFormat::timestamp(_services.timers.clock()));
  store();
  removeBadge();
}

// By the offer, which has begun with the end of the last one: if the game ends before the offer is closed, it
// isn't paid again.
void IncentSocialReferralManager::claimRewards() {
  const rt::Value& rewards = INCENT_SOCIAL_REFERRAL_REWARDS;
  rt::Value promised = rt::Value::object();
  if (rewards["coins"]) promised.set("coins", rewards["coins"]);
  if (const rt::Value& lives = rewards["unlimited_lives"]) {
    promised.set("unlimited_lives", lives["time_in_minute"]);
    _unlimitedLivesGifted = true;
  }
  for (const char* kind : {"boosters", "pregameBoosters"})
    for (const auto& [name, booster] : rewards[kind].members()) promised.set(name, booster["amount"]);
  RewardsManager& purse = _services.rewards;
  purse.grant({rt::join("referral/", static_cast<int64_t>(_startCoolDownTime)),
               purse.generateRewardsArray(promised, RewardsManager::LivesUnit::MINUTES),
               [](const RewardDef&) { return rt::Value(); }});
}

rt::Value IncentSocialReferralManager::shownReward() {
  const rt::Value& rewards = INCENT_SOCIAL_REFERRAL_REWARDS;
  const auto shown = [](const rt::Value& picture, const rt::Value& amount) {
    return rt::Value::object({{"rewardTextureName", picture}, {"rewardAmount", amount}});
  };
  if (rewards["coins"]) return shown("generic_coin", rewards["coins"]);
  if (rewards["infinite_lives"]) return shown("generic_heart_unlimited", rewards["infinite_lives"]);
  for (const char* kind : {"boosters", "pregameBoosters"}) {
    if (rewards[kind].size() == 0) continue;
    const rt::Value& last = rewards[kind].members().back().second;
    return shown(last["imageName"], last["amount"]);
  }
  return {};
}

}  // namespace match
