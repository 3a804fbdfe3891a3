/*
 * Keeps the promise of a bonus for connecting and pays it when the game is ready. promise stores
 * the flag before it tries to pay, so a promise that can't be paid yet survives the end of the
 * run. pay picks the first bonus, the bonus for coming back or a mere confirmation, then drops the
 * promise and saves. The first bonus goes out as messages, the other is claimed at once.
 */
#include "features/social/ConnectBonus.h"

#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/Singleton.h"
#include "features/profile/User.h"
#include "features/reminders/LocalNotificationsManager.h"
#include "features/rewards/RewardUtil.h"
#include "features/rewards/RewardsManager.h"
#include "features/tracking/TrackingManager.h"

namespace match {
namespace {

constexpr const char* SOURCE = "fb_connect";

}  // namespace

// The state isn't among the stored fields, so it's NONE again in a new run.
std::span<const Field<ConnectBonus>> ConnectBonus::fields() {
  static constexpr Field<ConnectBonus> ALL[] = {field<&ConnectBonus::_isPromised>("isPromised"),
                                                field<&ConnectBonus::_expiries>("expiries")};
  return ALL;
}

void ConnectBonus::promise() {
  _isPromised = true;
  store();
  pay();
}

void ConnectBonus::onExpired() {
  ++_expiries;
  store();
  _game.user()->setHasReconnectReward(true);
}

// The promise falls last: if the game ends before, all of this comes again, and the same gifts count once.
void ConnectBonus::pay() {
  // A call that comes too early changes nothing and leaves the promise standing, so pay can be
  // called again at any time.
  if (!_isPromised || !_game.inited() || !_game.questions().isSocialConnected()) return;
  User& user = *_game.user();
  const rt::Value config = ModelManager::instance().data(ModelManager::FACEBOOK_CONNECT_BONUS_CONFIG);
  const bool isFirst = !user.hasFacebookConnected();
  if (GameConfig::CONNECT_FACEBOOK_REWARD_ENABLED) {
    if (isFirst) {
      _state = CONFIRM_REWARD;
      payFirst(config["bonus"]);
    } else if (user.hasReconnectReward()) {
      _state = CONFIRM_RECONNECT_REWARD;
      payReturn(config["reconnectBonus"][size_t{0}]);
      user.setHasReconnectReward(false);
    } else {
      _state = CONFIRM_CLAIMED;
    }
  }
  _isPromised = false;
  store();
  if (isFirst && _state == CONFIRM_REWARD) user.setHasFacebookConnected(true);
  _game.saveNow();
}

// They wait in the inbox.
void ConnectBonus::payFirst(const rt::Value& bonus) {
  User& user = *_game.user();
  int count = 0;
  for (const rt::Value& each : bonus.items()) {
    const std::string& type = each["type"].text();
    // The count gives each gift an id of its own that is the same on a repeat: fb_connect_1,
    // fb_connect_2. It follows the order in the configuration.
    _game.localNotificationsManager()->sendRewardToUserMessages(type, each, rt::join(SOURCE, '_', ++count));
    _game.questions().trackEvent(
        TrackingManager::GAME_BONUS,
        rt::Value::object({{"item_id", SOURCE},
                           {"item_qty", 1},
                           {"room_id", user.currentLevelId()},
                           {"level_cd", user.unlockedLevelId()},
                           {"currency_cd", "coins"},
                           {"hc_bal", std::to_string(user.lollipops())},
                           {"amount", type == "coins" ? each["amount"].integer() : 0},
                           {"source", "facebook_connect"}}));
  }
}

void ConnectBonus::payReturn(const rt::Value& reward) {
  RewardsManager& rewards = *_game.rewardManager();
  rt::Value promised = rt::Value::object();
  // If the configuration has no such entry, the list of rewards is built from an empty object.
  if (reward.isObject()) promised.set(reward["type"].text(), reward["amount"]);
  // No occasion has the number 0.
  RewardUtil::claimRewards(rewards, {SOURCE, _expiries + 1, 0},
                           rewards.generateRewardsArray(promised, RewardsManager::LivesUnit::MINUTES),
                           SOURCE);
}

}  // namespace match
