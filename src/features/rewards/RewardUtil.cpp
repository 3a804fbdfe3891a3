#include "features/rewards/RewardUtil.h"

#include "features/profile/User.h"
#include "runtime/core/Log.h"

namespace match {

RewardsManager::Rewards RewardUtil::claimRewards(RewardsManager& manager, const Occasion& occasion,
                                                 const RewardsManager::Rewards& promised,
                                                 std::string_view trackingId, std::string_view trackType,
                                                 std::string_view eventId) {
  const auto recordOf = [&](const RewardDef& reward) {
    User& user = manager.user();
    const bool isCoins = reward.type == "coins", isLives = reward.type == "unlimited_lives";
    const std::string name = rt::join(trackingId, '_', reward.type);
    rt::Value record = rt::Value::object({{"event_id", eventId}});
    if (isCoins || trackType == TRACK_EVENT_BONUS) {
      record.set("item_id", name);
      record.set("currency_cd", isCoins ? "coins" : isLives ? "lives" : "");
    }
    if (trackType == TRACK_EVENT_BONUS) return record;
    record.set("room_id", 0);
    record.set("level_cd", user.unlockedLevelId());
    record.set("hc_bal", std::to_string(user.lollipops()));
    if (isCoins) {
      record.set("amount", reward.amount);
      record.set("round_id", manager.roundId());
      return record;
    }
    record.set("bundle_id", trackingId);
    record.set("item_id", reward.type);
    record.set("item_qty", reward.time.count() ? 1 : reward.amount);
    if (!reward.time.count()) record.set("item_bal", manager.balance(reward));
    record.set("source", eventId);
    return record;
  };
  return manager.grant({occasion.id(), promised, recordOf, std::string(eventId)});
}

}  // namespace match
