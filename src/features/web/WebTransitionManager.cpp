/*
 * Decides who gets the welcome from the browser and pays its gifts. `popupFlowShow` shows the
 * popup when the player's mark, the settings, the ledger and this run's flag all allow it, with
 * the gifts from `getRewardsArray`. On closing, the popup calls `claimRewards`, which turns the
 * mark and grants the gifts under the id from `gift`. `popupFlowShow` asks the ledger for that
 * same id, so a mark that is set again doesn't bring a second welcome.
 */
#include "features/web/WebTransitionManager.h"

#include "config/ModelManager.h"
#include "features/Singleton.h"
#include "features/costumes/CostumeManager.h"
#include "features/events/LiveFeatures.h"
#include "features/map/popups/PopupFlowHook.h"
#include "features/profile/User.h"
#include "features/rewards/GrantLedger.h"
#include "features/tracking/TrackingManager.h"
#include "features/web/WebTransitionClaimPopup.h"

namespace match {
namespace {

constexpr std::string_view SOURCE = "migration";

// Each account is welcomed.
std::string gift() {
  // The check before showing and the grant must use the same id; if they differed, the ledger
  // wouldn't know the gift as paid.
  return Singleton::instance().grantLedger()->ownId("migration/welcome");
}

const rt::Value& config() {
  return ModelManager::instance().data(ModelManager::WEB_TRANSTION_CONFIG);
}

// False also when there is no costume feature at all, so its absence just leaves costumes out.
bool hasCostumes() {
  const auto* costumes = Singleton::instance().features().find<CostumeManager>();
  return costumes && costumes->enabled() && costumes->minLevelCompleted();
}

// Builds the tracking record of one gift, and an empty one for a costume. Coins carry their
// currency and round, a timed gift counts as one item whatever its length, and others carry their
// number and balance. For a player at level 12 a coin gift has the item_id "migration_coins",
// level_cd 12 and room_id "11".
rt::Value recordOf(const RewardDef& reward) {
  if (reward.type == "costume") return {};
  const RewardsManager& rewards = *Singleton::instance().rewardManager();
  User& user = rewards.user();
  const int level = user.unlockedLevelId();
  rt::Value record = rt::Value::object({{"item_id", rt::join(SOURCE, '_', reward.type)},
                                        {"level_cd", level},
                                        {"room_id", std::to_string(level - 1)},
                                        {"hc_bal", std::to_string(user.lollipops())}});
  if (reward.type == "coins") {
    record.set("currency_cd", "coins");
    record.set("amount", std::to_string(reward.amount));
    record.set("round_id", rewards.roundId());
  } else if (reward.time.count() != 0) {
    record.set("item_qty", 1);
  } else {
    // Only these have a number to report, so the balance goes with them and not with timed gifts.
    record.set("item_qty", reward.amount);
    record.set("item_bal", rewards.balance(reward));
  }
  return record;
}

}  // namespace

using WebTransitionHook = PopupFlowHook<WebTransitionManager, WebTransitionManager>;
RT_CLASS(WebTransitionHook)

bool WebTransitionManager::enabled() {
  return config()["enabled"].boolean();
}

bool WebTransitionManager::popupFlowShow(const rt::Value& /*popupData*/) {
  constexpr PopupFlowManagerV2::Name SHOWN = "webTransition";
  Singleton& game = Singleton::instance();
  PopupFlowManagerV2& flow = *game.popupFlowManager();
  const rt::Value& mark = game.user()->user_game_data.webTransition;
  // The mark alone isn't enough: the server may set it again, while the ledger still knows that
  // this account was paid.
  const bool isDue = mark["pending_reward"] && !mark["reward_claimed"] && !game.grantLedger()->isPaid(gift());
  if (!enabled() || !isDue || flow.getFlag(SHOWN)) return false;
  RewardsManager::Rewards rewards = getRewardsArray();
  if (rewards.empty()) return false;
  // Set only when there is something to show, so a try that ended above for lack of gifts can be
  // repeated in the same run.
  flow.setFlag(SHOWN, true);
  rt::make<WebTransitionClaimPopup>(std::move(rewards))->displayPopUp();
  return true;
}

RewardsManager::Rewards WebTransitionManager::getRewardsArray() {
  // Cloned because the costume may be removed below, which must not change the settings
  // themselves.
  rt::Value rewards = config()["rewards"].clone();
  if (!hasCostumes()) rewards.remove("costume");
  return Singleton::instance().rewardManager()->generateRewardsArray(rewards);
}

// The mark goes to the disk together with the gifts.
void WebTransitionManager::claimRewards(const RewardsManager::Rewards& rewards) {
  Singleton& game = Singleton::instance();
  User& user = *game.user();
  // `popupFlowShow` needs the first set and the second unset, so either change alone would already
  // stop another welcome. Both are made before the grant, so that the gifts are never stored
  // beside a mark still pending.
  user.user_game_data.webTransition.set("pending_reward", false);
  user.user_game_data.webTransition.set("reward_claimed", true);
  user.syncUser();
  game.rewardManager()->grant({gift(), rewards, recordOf, std::string(SOURCE)});
  // Once more, with what there was in it.
  user.syncUser();
  game.tracking().flush();
}

}  // namespace match
