/*
 * Runs one trial, from drawing its levels to opening its chests. Levels are drawn once from those
 * the player has unlocked and kept as records; countLevel then marks each at its first attempt,
 * and the number of wins decides which tiers are reached. Claimed tiers are kept apart, by index,
 * so that a chest counts as open until claimRewards has noted it. Changes are stored as they
 * happen and made known by signals, which tell of new data, of completion and of an instance that
 * can go. Most steps are also reported to the analysts by trackEvent.
 */
#include "features/trial/FirstTryWinEventInstance.h"

#include <algorithm>

#include "app/MathUtil.h"
#include "app/NotificationType.h"
#include "config/ModelManager.h"
#include "features/profile/User.h"
#include "features/rewards/RewardsManager.h"

namespace match {
namespace {

// The kept entry uses these names: keep writes under them, fields() spells the same two for
// reading, and owes looks them up in a raw entry. All of them have to agree.
constexpr std::string_view LEVELS = "eventLevels", CLAIMED = "claimedTiers";

int wonOf(const rt::Value& levels) {
  const auto& all = levels.items();
  return static_cast<int>(
      std::count_if(all.begin(), all.end(), [](const rt::Value& level) { return level["ftw"].boolean(); }));
}

bool contains(const rt::Value& list, int number) {
  const auto& all = list.items();
  return std::any_of(all.begin(), all.end(), [&](const rt::Value& each) { return each.integer() == number; });
}

// Claimed tiers are listed by index, not by amount. With amounts 3, 5 and 8, five wins and tier 0
// claimed, the result is 1; once tier 1 is claimed too, it is -1, since 8 isn't reached.
int unclaimedOf(const rt::Value& tiers, const rt::Value& levels, const rt::Value& claimed) {
  const int won = wonOf(levels);
  for (int tier = 0; tier < static_cast<int>(tiers.size()); ++tier) {
    if (tiers[size_t(tier)]["amountOfLevels"].integer() <= won && !contains(claimed, tier)) return tier;
  }
  return -1;
}

}  // namespace

FirstTryWinEventInstance::FirstTryWinEventInstance(const FeatureServices& services, rt::Value entry)
    : EventInstance(services, std::move(entry)) {
  _eventKey = "first_try_win_event_";
}

std::span<const Field<FirstTryWinEventInstance>> FirstTryWinEventInstance::fields() {
  using E = FirstTryWinEventInstance;
  static constexpr Field<E> all[] = {field<&E::_eventLevels>("eventLevels"),
                                     field<&E::_claimedTiers>("claimedTiers")};
  return all;
}

void FirstTryWinEventInstance::read(const rt::Value& entry) {
  EventInstance::read(entry);
  fillRecord(*this, entry);
}

// Works on the raw entry, so that no instance has to be built to find out; the rule is the same as
// in getUnclaimedTier.
bool FirstTryWinEventInstance::owes(const rt::Value& entry) {
  return unclaimedOf(entry["tiers"], entry[LEVELS], entry[CLAIMED]) >= 0;
}

// ---- Its levels

void FirstTryWinEventInstance::initEvent() {
  // Asked before drawing, so that the start is reported only when the first levels appear, not
  // when kept ones are found again or when too few could be drawn.
  const bool isNew = _eventLevels.size() == 0;
  drawLevels();
  if (isNew && _eventLevels.size() > 0) trackEvent(TR_EVENT_START);
}

// Each player has levels of their own; only the order in which they come follows the start. None while there
// aren't enough yet.
void FirstTryWinEventInstance::drawLevels() {
  // Levels that were drawn stay: whoever wants new ones has to empty the list first, as resetEvent
  // does.
  if (_eventLevels.size() > 0 || !data.isObject()) return;
  const rt::Value& config = ModelManager::instance().data(ModelManager::FTW_EVENT_CONFIG);
  const int unlocked = services().user.unlockedLevelIdPure();
  RandomUtil chance(static_cast<int32_t>(MathUtil::random() * RandomUtil::MODULUS));
  std::vector<int> drawn;
  // Adds to drawn as many levels of one list as the event asks for, leaving out locked ones and
  // those already taken. If three are wanted and only two are left, it adds none and returns
  // false.
  const auto take = [&](const char* list, const char* count) {
    std::vector<int> levels;
    for (const rt::Value& level : config[list].items()) {
      const int id = level.integer();
      if (id <= unlocked && std::find(drawn.begin(), drawn.end(), id) == drawn.end()) levels.push_back(id);
    }
    // A negative count becomes 0 here; cast to size_t as it is, it would be a huge number.
    const size_t wanted = static_cast<size_t>(std::max(data[count].integer(), 0));
    if (levels.size() < wanted) return false;
    chance.shuffle(levels);
    drawn.insert(drawn.end(), levels.begin(), levels.begin() + std::ptrdiff_t(wanted));
    return true;
  };
  // Both lists have to yield enough. Nothing has been stored up to here, so a failure leaves the
  // event without levels, and a later call can try again.
  if (!take("normalLevels", "normalLevelsNum") || !take("hardLevels", "hardLevelsNum")) return;
  // The seed is the event's start and not chance, so the mixing of normal and hard levels follows
  // the event, while the choice above is the player's own.
  RandomUtil(static_cast<int>(eventStartServerTime)).shuffle(drawn);
  rt::Value levels = rt::Value::list();
  for (const int id : drawn) levels.push(rt::Value::object({{"id", id}, {"ftw", false}, {"attempts", 0}}));
  setLevels(levels);
}

// Drawing, counting and resetting all pass through here, so that the field, the kept entry and the
// listeners stay in step.
void FirstTryWinEventInstance::setLevels(const rt::Value& levels) {
  _eventLevels = levels;
  keep(LEVELS, levels);
  signal(EVENT_TYPE_LOCAL_DATA_UPDATE);
}

void FirstTryWinEventInstance::resetEvent() {
  // This has to come before drawLevels, which does nothing while there are levels. If the new draw
  // fails, the list stays empty.
  setLevels(rt::Value::list());
  _claimedTiers = rt::Value::list();
  keep(CLAIMED, _claimedTiers);
  drawLevels();
  updateTimeStamp();
}

// An unknown level gives an empty value and not an error, which is why callers test isObject.
rt::Value FirstTryWinEventInstance::recordOf(int numericId) const {
  for (const rt::Value& level : _eventLevels.items())
    if (level["id"].integer() == numericId) return level;
  return {};
}

bool FirstTryWinEventInstance::hasLevel(int numericId) const {
  return recordOf(numericId).isObject();
}

bool FirstTryWinEventInstance::isOpen(int numericId) const {
  const rt::Value level = recordOf(numericId);
  return level.isObject() && level["attempts"].integer() == 0;
}

int FirstTryWinEventInstance::getNextLevelToPlay() const {
  for (const rt::Value& level : _eventLevels.items())
    if (level["attempts"].integer() == 0) return level["id"].integer();
  return 0;
}

// Last in the order of play, not in time: of the levels 12, 7 and 30, with 12 and 30 played, it is
// 30, whichever was played later. 0 means that none was played.
int FirstTryWinEventInstance::getLastLevelPlayed() const {
  int last = 0;
  for (const rt::Value& level : _eventLevels.items())
    if (level["attempts"].integer() > 0) last = level["id"].integer();
  return last;
}

int FirstTryWinEventInstance::getLevelsWon() const {
  return wonOf(_eventLevels);
}

int FirstTryWinEventInstance::getLevelsLost() const {
  const auto& all = _eventLevels.items();
  return static_cast<int>(std::count_if(all.begin(), all.end(), [](const rt::Value& level) {
    return level["attempts"].integer() > 0 && !level["ftw"].boolean();
  }));
}

bool FirstTryWinEventInstance::countLevel(int numericId, bool isWon) {
  if (!isOpen(numericId)) return false;
  // The record has to be the very one in _eventLevels and not a separate copy: it is changed here,
  // but the whole list is what gets stored below.
  rt::Value level = recordOf(numericId);
  level.set("attempts", 1);
  level.set("ftw", isWon);
  setLevels(_eventLevels);
  // It has something new to tell.
  shown.set("event_popup", false);
  // Comes after the record was changed, so that the reported wins and losses include this level.
  trackEvent(TR_LEVEL_COMPLETE);
  return true;
}

// ---- Chests

std::vector<int> FirstTryWinEventInstance::getTiers() const {
  std::vector<int> tiers;
  for (const rt::Value& tier : data["tiers"].items()) tiers.push_back(tier["amountOfLevels"].integer());
  return tiers;
}

int FirstTryWinEventInstance::getUnclaimedTier() const {
  return unclaimedOf(data["tiers"], _eventLevels, _claimedTiers);
}

// Asks the rewards service, not _claimedTiers. The type, the start and the tier's index have to be
// the same three that claimRewards passes, or the claim wouldn't be found.
bool FirstTryWinEventInstance::isClaimed() const {
  const int last = static_cast<int>(data["tiers"].size()) - 1;
  return services().rewards.isClaimed({eventType, eventStartServerTime, last});
}

// The tier has to be a valid index. The -1 of getUnclaimedTier must be sorted out before, as the
// cast would make a huge number of it.
std::vector<RewardDef> FirstTryWinEventInstance::getRewardsArray(int tier) {
  return services().rewards.generateRewardsArray(data["tiers"][size_t(tier)]["rewards"]);
}

std::vector<RewardDef> FirstTryWinEventInstance::claimRewards(int tier) {
  std::vector<RewardDef> won = services().rewards.claimRewards({eventType, eventStartServerTime, tier},
                                                               getRewardsArray(tier), _eventKey);
  // Noted before the checks below, because getUnclaimedTier would otherwise still find this chest.
  _claimedTiers.push(tier);
  keep(CLAIMED, _claimedTiers);
  updateTimeStamp();
  const bool isLast = tier + 1 == static_cast<int>(data["tiers"].size());
  if (isLast || getNextLevelToPlay() == 0 || !instanceStateRunning()) trackEvent(TR_EVENT_END);
  trackEvent(TR_CLAIM_REWARDS);
  // The instance can go once nothing more can be won: after the last chest, or when all levels
  // were played and no reached chest is left. With amounts 3, 5 and 8 and five wins out of all
  // levels, that is after the second chest.
  if (isLast || (getUnclaimedTier() < 0 && getNextLevelToPlay() == 0)) signal(EVENT_TYPE_KILL_REQUIRE);
  return won;
}

// While a chest is waiting this does nothing; claimRewards then ends the trial.
void FirstTryWinEventInstance::endIfPlayed() {
  if (instanceStateRunning() && getUnclaimedTier() < 0 && getNextLevelToPlay() == 0)
    signal(EVENT_TYPE_COMPLETE);
}

// Its end is no loss: whoever has a chest still opens it.
void FirstTryWinEventInstance::onTimerUpdate() {
  // Until the end the base class keeps the time. After it the trial is completed but not removed,
  // so that a chest can still be claimed.
  if (now() < eventExpireServerTime) return EventInstance::onTimerUpdate();
  _timeLeft = 0;
  signal(EVENT_TYPE_COMPLETE);
  services().bus.dispatchEventWith(NotificationType::RAVELL_POPUP_CLOSE);
}

// ---- For the analysts

void FirstTryWinEventInstance::trackEvent(Name step) const {
  const std::string id = _eventKey + rt::toText(data["eventId"]);
  const std::vector<int> tiers = getTiers();
  // The first and the last amount are read below, which an empty list doesn't have.
  if (tiers.empty()) return;
  const int won = getLevelsWon(), lost = getLevelsLost();
  const bool isStart = step == TR_EVENT_START, isBadge = step == TR_BADGE_CLICKED;
  rt::Value record =
      rt::Value::object({{"event_id", id}, {"level_cd", services().user.unlockedLevelIdPure()}});
  // At the start these are the full amounts, later what is still missing. With amounts 3, 5 and 8
  // and two wins, a click on the badge reports 1 and 6, where the start reported 3 and 8.
  if (isStart || isBadge) record.set("intermediate_req_level_qty", tiers.front() - (isStart ? 0 : won));
  record.set("final_req_level_qty", tiers.back() - (isStart ? 0 : won));
  if (!isStart) {
    record.set("won_level_qty", won);
    record.set("lost_level_qty", lost);
  }
  if (isBadge) record.set("item_id", "firstTryWinBadge");
  if (step == TR_PLAY_CLICKED) record.set("item_id", id + "_play");
  if (step == TR_LEVEL_COMPLETE) record.set("room_id", getLastLevelPlayed());
  // A single lost level is enough for silver, whichever tier is claimed.
  if (step == TR_CLAIM_REWARDS) record.set("result", lost > 0 ? "silver_chest" : "gold_chest");
  services().questions.trackEvent(isStart                              ? "TASK_START"
                                  : isBadge || step == TR_PLAY_CLICKED ? "APP_ITEM_CLICKED"
                                                                       : "TASK_UPDATE",
                                  record);
}

}  // namespace match
