#include "features/rewards/RewardsManager.h"

#include <algorithm>
#include <stdexcept>

#include "features/lives/LifeManager.h"
#include "features/profile/User.h"
#include "features/rewards/GrantLedger.h"
#include "features/tracking/TrackingManager.h"
#include "model/types/BoosterType.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

using Duration = RewardDef::Duration;

constexpr std::string_view COINS = "coins", LIFE = "life", UNLIMITED_LIVES = "unlimited_lives",
                           COSTUME = "costume", PART_CHEST = "random_piece_chest",
                           TOWER_KEY = "mystery_tower_key", RANDOM = "random";

// What isn't a booster.
constexpr struct {
  std::string_view type, content, picture;
} THINGS[] = {{COINS, "coins", "generic_coin"},
              {LIFE, "life", "generic_heart"},
              {UNLIMITED_LIVES, "unlimited_lives", "generic_heart_unlimited"},
              {TOWER_KEY, TOWER_KEY, TOWER_KEY}};

Duration inMilliseconds(std::chrono::duration<double> time) {
  return std::chrono::duration_cast<Duration>(time);
}

bool isUnlimitedBooster(std::string_view type) {
  return BoosterType::boosterKind(type) == type;
}

// The analysts know two of the free boosters by older names.
std::string_view trackedName(std::string_view type) {
  if (type == BoosterType::UNLIMITED_PLUS_MOVES) return "unlimited_plus_extra_moves";
  if (type == BoosterType::UNLIMITED_BOMB) return "unlimited_bomb_breaker";
  return type;
}

}  // namespace

// Without an occurrence it would never be paid again, which nobody would notice in time.
std::string Occasion::id() const {
  if (!occurrence) throw std::invalid_argument(source + " pays without saying when");
  return rt::join(source, '/', occurrence, '/', tier);
}

RewardsManager::RewardsManager(const Services& services)
    : _services(services),
      _random(
          static_cast<int32_t>(services.user.services().clock.epochMilliseconds() % RandomUtil::MODULUS)) {}

Duration RewardsManager::livesTime(double value, LivesUnit unit) const {
  switch (unit) {
    case LivesUnit::MILLISECONDS:
      return Duration(static_cast<int64_t>(value));
    case LivesUnit::MINUTES:
      return inMilliseconds(std::chrono::duration<double, std::ratio<60>>(value));
    case LivesUnit::TIER:
      value = _services.lives.getInfiniteTime(static_cast<int>(value));
      break;
    case LivesUnit::HOURS:
      break;
  }
  return inMilliseconds(std::chrono::duration<double, std::ratio<3600>>(value));
}

// Drawn now, so that nothing else is given than what was promised.
RewardDef RewardsManager::costumeOf(std::string_view type, const std::string& what) const {
  RewardDef reward;
  reward.type = type;
  if (!drawCostume) return reward;
  const CostumeReward drawn = drawCostume(what);
  reward.amount = 1;
  reward.content = drawn.content;
  reward.imageName = type == PART_CHEST ? "map_chest_2" : drawn.picture;
  return reward;
}

// "costume:torero" is the whole one.
void RewardsManager::showWon(RewardDef& reward) const {
  std::string what(GrantLedger::nameOf(reward.content));
  if (reward.content.starts_with("costume:")) what += "_all";
  reward.imageName = drawCostume(what).wonPicture;
}

RewardDef RewardsManager::rewardOf(std::string_view type, const rt::Value& value, LivesUnit unit) {
  if (type == COSTUME || type == PART_CHEST) return costumeOf(type, type == COSTUME ? value.text() : "any");
  RewardDef reward;
  reward.type = type;
  for (const auto& thing : THINGS) {
    if (thing.type != type) continue;
    reward.imageName = thing.picture;
    reward.content = thing.content;
    reward.amount = value.integer();
    if (type == UNLIMITED_LIVES) reward.time = livesTime(value.number(), unit);
    // What counts in minutes comes from somebody who tells of it.
    if (type == UNLIMITED_LIVES && unit == LivesUnit::MINUTES) reward.content += ":gift";
    if (type == UNLIMITED_LIVES && unit == LivesUnit::TIER)
      reward.content += rt::join(":won_tier", value.integer());
    return reward;
  }
  if (type == BoosterType::LINE_BREAKER)
    reward.type = _random.select(2) ? BoosterType::ROW_BREAKER : BoosterType::COLUMN_BREAKER;
  if (type == RANDOM)
    reward.type =
        BoosterType::NEW_STORABLE_BOOSTERS[_random.select(BoosterType::NEW_STORABLE_BOOSTERS.size())];
  reward.imageName = BoosterType::getStoreItemTextureName(reward.type);
  if (isUnlimitedBooster(reward.type)) {
    reward.content = "unlimited_booster:" + reward.type;
    reward.time = std::chrono::seconds(value.integer());
  } else {
    reward.content = rt::join(BoosterType::boosterKind(reward.type), ':', reward.type);
    reward.amount = value.integer();
  }
  return reward;
}

RewardsManager::Rewards RewardsManager::generateRewardsArray(const rt::Value& rewardsData, LivesUnit unit) {
  Rewards rewards;
  const auto add = [&](std::string_view type, const rt::Value& value) {
    RewardDef reward = rewardOf(type, value, unit);
    const bool isKept = _services.ledger.isKept(rt::Value::object({{reward.content, 1}}));
    if (isKept && reward.quantity() > 0) rewards.push_back(std::move(reward));
  };
  for (const auto& [type, value] : rewardsData.members()) {
    if (type == RANDOM) {
      for (int i = 0; i < value.integer(); ++i) add(type, 1);
    } else if (value.has("rewardType")) {
      // A pool may name its costumes as it likes.
      add(COSTUME, value["rewardName"]);
    } else if (value.isList()) {
      for (const rt::Value& each : value.items()) add(type, each);
    } else {
      add(type, value);
    }
  }
  return rewards;
}

std::vector<RewardsManager::Rewards> RewardsManager::grantAll(const std::vector<Gift>& gifts) {
  std::vector<Rewards> given(gifts.size());
  std::vector<std::string> ids;
  rt::Value contents = rt::Value::object();
  for (size_t i = 0; i < gifts.size(); ++i) {
    const std::string& id = gifts[i].id;
    if (_services.ledger.isPaid(id) || std::find(ids.begin(), ids.end(), id) != ids.end()) continue;
    for (const RewardDef& reward : gifts[i].promised)
      if (_services.ledger.addFitting(contents, reward.content, reward.quantity()))
        given[i].push_back(reward);
    if (!given[i].empty()) ids.push_back(id);
  }
  if (ids.empty()) return given;
  const GrantLedger::Origin origin = {gifts.front().source, gifts.front().bundle};
  if (!_services.ledger.payAll(ids, contents, "earn", origin)) return std::vector<Rewards>(gifts.size());
  const GameQuestions& questions = _services.user.services().questions;
  for (size_t i = 0; i < gifts.size(); ++i) {
    for (RewardDef& reward : given[i]) {
      if (reward.content.starts_with("costume")) showWon(reward);
      if (reward.content.find("booster:") != std::string::npos)
        _services.user.addSeenStorableBooster(reward.type);
      if (const rt::Value record = gifts[i].recordOf(reward); !record.isNone())
        questions.trackEvent(TrackingManager::GAME_BONUS, record);
    }
  }
  return given;
}

int RewardsManager::balance(const RewardDef& reward) const {
  const GameQuestions& questions = _services.user.services().questions;
  if (reward.type == TOWER_KEY) return questions.mysteryTowerKeys();
  const bool isPregame = reward.content.starts_with("pregame_");
  return (isPregame ? questions.pregameBoosters() : questions.boosters())[reward.type].integer();
}

int RewardsManager::roundId() const {
  const User::Services& player = _services.user.services();
  return player.record.getAttemptsForLevel(_services.user.currentLevelId() - 1,
                                           player.questions.epicFiestaEvent());
}

RewardsManager::Rewards RewardsManager::claimRewards(const Occasion& occasion, const Rewards& promised,
                                                     std::string_view eventKey) {
  return grant({occasion.id(), promised,
                [&](const RewardDef& reward) { return recordWithLevel(reward, occasion.source, eventKey); },
                std::string(eventKey)});
}

bool RewardsManager::isClaimed(const Occasion& occasion) const {
  return _services.ledger.isPaid(occasion.id());
}

rt::Value RewardsManager::recordOf(const RewardDef& reward, std::string_view eventKey) const {
  if (reward.type == COSTUME) return {};
  const bool isCoins = reward.type == COINS, isChest = reward.type == PART_CHEST;
  const bool isOne = isCoins || reward.time.count() != 0;
  const std::string name = rt::join(eventKey, '_', reward.type);
  const int count = isChest ? -1 : isOne ? 1 : reward.amount;
  rt::Value record = rt::Value::object({{"source", eventKey}, {"item_id", name}, {"item_qty", count}});
  if (isCoins) {
    record.set("currency_cd", COINS);
    record.set("amount", reward.amount);
    return record;
  }
  record.set("bundle_id", reward.type == UNLIMITED_LIVES ? eventKey : name);
  if (!isOne && !isChest) record.set("item_bal", balance(reward));
  return record;
}

rt::Value RewardsManager::recordWithLevel(const RewardDef& reward, std::string_view eventType,
                                          std::string_view eventKey) const {
  rt::Value record = recordOf(reward, eventKey);
  if (record.isNone()) return record;
  User& user = _services.user;
  std::string item = reward.type == PART_CHEST ? rt::join(eventType, "_randomPieceChest")
                                               : rt::join(eventKey, '_', trackedName(reward.type));
  if (const size_t at = item.find("__"); at != std::string::npos) item.erase(at, 1);
  record.set("item_id", item);
  record.set("event_id", eventType);
  record.set("level_cd", user.unlockedLevelId());
  if (reward.time.count() == 0 || reward.type == UNLIMITED_LIVES) {
    record.set("room_id", user.currentLevel());
    record.set("hc_bal", std::to_string(user.lollipops()));
  }
  if (reward.type == COINS) record.set("round_id", roundId());
  return record;
}

}  // namespace match
