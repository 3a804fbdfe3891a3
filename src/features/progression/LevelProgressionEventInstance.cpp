#include "features/progression/LevelProgressionEventInstance.h"

#include <algorithm>

#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/costumes/CostumeManager.h"
#include "features/profile/User.h"
#include "features/rewards/RewardsManager.h"
#include "model/level/UserUtil.h"

namespace match {
namespace {

constexpr std::string_view COSTUME = "costume";

}  // namespace

LevelProgressionEventInstance::LevelProgressionEventInstance(const FeatureServices& services, rt::Value entry)
    : EventInstance(services, std::move(entry)) {
  _eventKey = "level_progression_event_";
}

std::span<const Field<LevelProgressionEventInstance>> LevelProgressionEventInstance::fields() {
  using E = LevelProgressionEventInstance;
  static constexpr Field<E> all[] = {field<&E::tierCount>("tierCount"), field<&E::levelCount>("levelCount"),
                                     field<&E::currentLevel>("currentLevel")};
  return all;
}

void LevelProgressionEventInstance::read(const rt::Value& entry) {
  EventInstance::read(entry);
  fillRecord(*this, entry);
}

// Where the player has begun is kept at once: a next start may have a win to count that has opened its level.
void LevelProgressionEventInstance::initEvent() {
  if (levelCount == -1) levelCount = 0;
  if (currentLevel == -1) currentLevel = services().user.unlockedLevelIdPure() - 1;
  keep("levelCount", levelCount);
  keep("currentLevel", currentLevel);
}

void LevelProgressionEventInstance::resetEvent() {
  levelCount = 0;
  tierCount = -1;
  currentLevel = services().user.unlockedLevelIdPure() - 1;
  updateTimeStamp();
}

void LevelProgressionEventInstance::updateEventData(const rt::Value& entry, bool dispatch) {
  keep("tiers", entry["tiers"]);
  EventInstance::updateEventData(entry, dispatch);
}

// ---- How far it is

std::vector<int> LevelProgressionEventInstance::distances() const {
  std::vector<int> all;
  for (const rt::Value& tier : data["tiers"].items()) all.push_back(tier["DistanceFromUser"].integer());
  return all;
}

int LevelProgressionEventInstance::unlockedLevel() const {
  return services().user.unlockedLevelIdPure();
}

// Counted from where the player began.
bool LevelProgressionEventInstance::canReach(const std::vector<int>& tiers, int unlocked) const {
  const int last = UserUtil::getCalculatedNumericId(
      GameConfig::MAX_EPISODES, UserUtil::getMaxLevelForEpisode(GameConfig::MAX_EPISODES));
  const int start = unlocked - std::max(levelCount, 0);
  return tiers.empty() || last - start >= tiers.back();
}

std::vector<int> LevelProgressionEventInstance::levelTiers(int unlocked) const {
  const std::vector<int> usual = distances();
  if (canReach(usual, unlocked)) return usual;
  const rt::Value& config =
      ModelManager::instance().getModel(ModelManager::LEVEL_PROGRESSION_EVENT_CONFIG)->objects();
  const auto shorter = fieldValue<std::vector<int>>(config["distancesForEOCPlayers"]);
  return shorter.size() == usual.size() && canReach(shorter, unlocked) ? shorter : usual;
}

std::vector<int> LevelProgressionEventInstance::chestTiers() const {
  std::vector<int> all;
  for (const rt::Value& tier : data["tiers"].items()) all.push_back(tier["chestLevel"].integer());
  return all;
}

int LevelProgressionEventInstance::lookOf(int tier) const {
  const std::vector<int> looks = chestTiers();
  return tier >= 0 && tier < static_cast<int>(looks.size()) ? looks[size_t(tier)] : std::max(tier, 0) % 3;
}

int LevelProgressionEventInstance::nextTier() const {
  const std::vector<int> tiers = levelTiers();
  const auto next = std::find_if(tiers.begin(), tiers.end(), [this](int tier) { return tier > levelCount; });
  return next != tiers.end() ? *next : tiers.empty() ? 0 : tiers.back();
}

// ---- Won levels

// The next run of the game may have to count its win, and doesn't know what the player was told in this one.
void LevelProgressionEventInstance::noteLevel(const LevelDef& level) {
  keep("wonLevel", shown["event_on"].boolean() ? level.numericId : 0);
  signal(EVENT_TYPE_LOCAL_DATA_UPDATE);
}

void LevelProgressionEventInstance::tryAddLevelCount(const LevelDef& level, int unlockedBefore) {
  const bool isNoted = data["wonLevel"].integer() == level.numericId;
  keep("wonLevel", 0);
  if (level.numericId <= currentLevel || !(isNoted || shown["event_on"].boolean())) return;
  const std::vector<int> tiers = levelTiers(unlockedBefore);
  if (!canReach(tiers, unlockedBefore)) return;
  currentLevel = level.numericId;
  ++levelCount;
  elementDoAnim = true;
  keep("levelCount", levelCount);
  keep("currentLevel", currentLevel);
  updateTimeStamp();
  for (int tier = tierCount + 1; tier < static_cast<int>(tiers.size()) && levelCount >= tiers[size_t(tier)];
       ++tier) {
    tierCount = tier;
    keep("tierCount", tierCount);
    claimRewards(tier);
    signal(EVENT_TYPE_PARTIAL_COMPLETE);
  }
}

void LevelProgressionEventInstance::changeEventState() {
  // The level that led to it may have outlasted the race.
  if (!isLastTier(tierCount))
    return updateInstanceState(now() < eventExpireServerTime ? STATE_RUNNING : STATE_EXPIRED);
  signal(EVENT_TYPE_KILL_REQUIRE);
  _timeLeft = 0;
}

// A chest that was reached in time is still to be seen.
void LevelProgressionEventInstance::onTimerUpdate() {
  if (!aboutToAward() || now() < eventExpireServerTime) return EventInstance::onTimerUpdate();
  _timeLeft = 0;
}

// ---- Chests

// Whoever has the last chest, and has seen it, is through.
bool LevelProgressionEventInstance::isClaimed() const {
  const int last = static_cast<int>(data["tiers"].size()) - 1;
  return !aboutToAward() && last >= 0 && eventStartServerTime > 0 &&
         services().rewards.isClaimed({eventType, eventStartServerTime, last});
}

// The part of the first costume that belongs to this chest; empty for players who are beyond that. A race
// that has begun with it goes on once more after the costume was completed elsewhere.
std::string LevelProgressionEventInstance::firstCostumePart(int tier) const {
  const CostumeManager* costumes = CostumeManager::current();
  const rt::Value first = costumes ? costumes->FTUEEventRewardData(_eventKey) : rt::Value();
  if (first.isNone() || (first["ftue"]["completed"].boolean() && !data["hasFirstCostume"].boolean()))
    return "";
  const std::string& id = first["costumeId"].text();
  const Costume* costume = costumes->getCostume(id);
  return costume && costume->isPart(tier + 1) ? rt::join(id, '_', tier + 1) : "";
}

rt::Value LevelProgressionEventInstance::promised(int tier) const {
  if (tier < 0) return {};
  if (const rt::Value& given = data["given"][std::to_string(tier)]) return given;
  const rt::Value& chest = data["tiers"][static_cast<size_t>(tier)];
  if (!services().questions.areCostumesOpen()) return getRewardsCheckingCostumeObj(chest["rewards"]);
  rt::Value rewards = chest[chest.has("rewardsWithCostumes") ? "rewardsWithCostumes" : "rewards"].clone();
  const std::string part = firstCostumePart(tier);
  if (!part.empty() && rewards.isObject()) rewards.set(COSTUME, part);
  return rewards;
}

bool LevelProgressionEventInstance::hasCostumeReward() const {
  const std::vector<int> tiers = levelTiers();
  for (size_t tier = 0; tier < tiers.size(); ++tier)
    if (tiers[tier] >= nextTier() && hasCostume(static_cast<int>(tier))) return true;
  return false;
}

// What chance has drawn is shown later just as it was given.
void LevelProgressionEventInstance::rememberGift(int tier, const std::vector<RewardDef>& gift) {
  rt::Value rewards = promised(tier).clone(), costumes = rt::Value::list();
  for (const RewardDef& reward : gift) {
    if (reward.type != COSTUME) continue;
    const std::string what(GrantLedger::nameOf(reward.content));
    costumes.push(reward.content.starts_with("costume:") ? what + "_all" : what);
  }
  if (rewards.has(COSTUME)) rewards.set(COSTUME, costumes);
  if (!data["given"].isObject()) keep("given", rt::Value::object());
  rt::Value(data["given"]).set(std::to_string(tier), rewards);
}

std::vector<RewardDef> LevelProgressionEventInstance::claimRewards(int tier) {
  const std::vector<RewardDef> gift = getRewardsArray(tier);
  rememberGift(tier, gift);
  if (!firstCostumePart(tier).empty()) {
    const CostumeManager& costumes = *CostumeManager::current();
    keep("hasFirstCostume", !costumes.FTUEEventRewardData(_eventKey)["ftue"]["completed"].boolean());
  }
  return services().rewards.claimRewards({eventType, eventStartServerTime, tier}, gift, _eventKey);
}

std::vector<RewardDef> LevelProgressionEventInstance::getRewardsArray(int tier) {
  return services().rewards.generateRewardsArray(promised(tier));
}

EventInstance::Name LevelProgressionEventInstance::getCurrentEventStatusForSocialPanel() const {
  const std::vector<int> tiers = levelTiers();
  return !tiers.empty() && levelCount >= tiers.front() ? SOCIAL_PANEL_STATE_IN_PROGRESS_EVENT
                                                       : SOCIAL_PANEL_STATE_NEW_EVENT;
}

}  // namespace match
