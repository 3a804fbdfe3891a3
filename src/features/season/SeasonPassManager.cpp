/*
 * Keeps the state of one season: its stars, milestones, rewards, the pass and the end. init takes
 * a config, settles the season before it and lets begin load what was kept under the new id. Stars
 * then arrive by event; checkNewSeasonMilestone moves the level on, and claimRewards hands out
 * what was reached. _state holds the running season, while _seasons holds the records by id, into
 * which persist writes _state together with the rewards still owed. Past seasons live on in those
 * records: payPastSeasons pays their debts, and takeOverPass may hand a pass on from one to the
 * next.
 */
#include "features/season/SeasonPassManager.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/TimeFormat.h"
#include "features/profile/GameOwner.h"
#include "features/profile/User.h"
#include "features/rewards/GrantLedger.h"
#include "features/rewards/RewardsManager.h"
#include "features/season/SeasonPassTracking.h"
#include "model/level/LevelDef.h"
#include "model/level/UserUtil.h"
#include "runtime/core/Text.h"

namespace match {
namespace {

// Also the least time a season must have left for a reminder.
constexpr double REMINDER_EVERY = 2.0 * TimeFormat::SECOND_IN_A_DAY;
// Whoever is new to the season has other things to learn.
constexpr int VIDEOS_FROM_LEVEL = 4;

// The analysts hear of the season in place of the player's level.
RewardsManager::Gift giftOf(RewardsManager& rewards, const std::string& season, bool hasPass, int index,
                            const rt::Value& promised) {
  constexpr std::string_view KEY = SeasonPassManager::EVENT_KEY;
  // Goes into the gift and is called after this function has returned, so it holds its own copies
  // of id and hasPass.
  const auto recordOf = [&rewards, id = rt::join(KEY, '_', season), hasPass](const RewardDef& reward) {
    rt::Value record = rewards.recordOf(reward, KEY);
    if (record.isNone()) return record;
    record.set("event_id", id);
    record.set("pass", hasPass ? 1 : 0);
    if (reward.type == "unlimited_lives") record.set("bundle_id", id);
    return record;
  };
  // The occasion is built from the season and the reward's index, so a reward has the same one
  // whether claimRewards or, later, payPastSeason pays it.
  return {Occasion{std::string(KEY), season, index}.id(), rewards.generateRewardsArray(promised), recordOf,
          std::string(KEY)};
}

}  // namespace

std::span<const Field<SeasonState>> SeasonState::fields() {
  using S = SeasonState;
  // The strings are the keys in the saved record. Some are also read by name from past seasons,
  // such as "purchased", "claimed" and "isHandedOn", so changing one here alone would cut those
  // off from what was saved.
  static constexpr Field<S> all[] = {field<&S::amountStars>("amountStars"),
                                     field<&S::currentMilestone>("currentMilestone"),
                                     field<&S::adsWatched>("adsWatched"),
                                     field<&S::purchased>("purchased"),
                                     field<&S::isHandedOn>("isHandedOn"),
                                     field<&S::owner>("owner"),
                                     field<&S::claimed>("claimed"),
                                     field<&S::chests>("chests"),
                                     field<&S::areFreeRewardsCompleted>("areFreeRewardsCompleted"),
                                     field<&S::areLevelBonusCompleted>("areLevelBonusCompleted"),
                                     field<&S::seasonExpired>("seasonExpired"),
                                     field<&S::scheduleTime>("scheduleTime"),
                                     field<&S::isIntroAlreadyShown>("isIntroAlreadyShown"),
                                     field<&S::isFromIntro>("isFromIntro"),
                                     field<&S::alreadyShown>("alreadyShown"),
                                     field<&S::shownActivatePopUpOnTimeLeft>("shownActivatePopUpOnTimeLeft"),
                                     field<&S::outroShown>("outroShown"),
                                     field<&S::completedShown>("completedShown"),
                                     field<&S::failedShown>("failedShown")};
  return all;
}

SeasonPassManager::SeasonPassManager(const Services& services) : _services(services) {
  joinLedger();
  GameQuestions& questions = services.questions;
  questions.seasonPassId.answer(*this, [this] { return _id; });
  questions.seasonPassLevel.answer(*this, [this] { return currentLevel(); });
  questions.isSeasonPassOffered.answer(*this, [this] { return isOffered(); });
}

// The balance is the season that the pass opens. One that was paid while there is none, or for the second
// time, waits for the next.
void SeasonPassManager::joinLedger() {
  // The first function says which season a pass would open, or gives an empty value when it has to
  // wait. The second marks that season as purchased, the third does what follows a purchase.
  _services.ledger.join(PASS, {[this](std::string_view, double) {
                                 return _enabled && !hasBoughtSeasonPass() ? rt::Value(_id) : rt::Value();
                               },
                               [this](std::string_view, const rt::Value& season) {
                                 // After a crash it comes before the season has begun.
                                 if (_enabled && season.text() == _id) _state.purchased = true;
                                 // Written to the record as well as to _state: when the season
                                 // hasn't begun, begin finds it there. With the season running,
                                 // persist writes _state over this record, so both must say the
                                 // same.
                                 rt::Value kept = _seasons[season.text()];
                                 if (!kept.isObject()) kept = rt::Value::object();
                                 kept.set("purchased", true);
                                 _seasons.set(season.text(), kept);
                                 store();
                               },
                               [this](std::string_view, double, std::string_view) { onPassPurchased(); }});
}

void SeasonPassManager::init(const rt::Value& config) {
  const bool isKnown = _enabled && fieldValue<std::string>(config["seasonId"]) == _id;
  // A new season doesn't push out one that still has time left, and the running season's own
  // config isn't read a second time.
  if (!config["enabled"].boolean() || isKnown || (_enabled && seasonRemainingTime() > 0)) return;
  // Both must come before readConfig, while _id and the rewards are still those of the old season.
  // What was reached is claimed, and persist files the rest under the old id as owed.
  claimRewards();
  persist({});
  const rt::Value last = _config;
  // readConfig has already replaced milestones and rewards when it refuses a config. A season that
  // was running is therefore read again from its last one; without one the manager stays disabled.
  if (readConfig(config))
    begin();
  else if (_enabled)
    readConfig(last);
}

void SeasonPassManager::begin() {
  // The manager lives on from season to season, so everything that belongs to one is reset before
  // its record is filled in. An id with no record starts from the defaults.
  _state = {};
  _addedStars = 0;
  _isNewLevel = _isEndTold = false;
  fillRecord(_state, _seasons[_id]);
  // As older releases have kept it.
  for (const auto& [index, reward] : _seasons[_id]["statesRewards"].members())
    if (reward["claimed"]) _state.claimed.push_back(reward["index"].integer());
  // The config may have changed since.
  _state.currentMilestone = std::clamp(currentLevel(), 0, static_cast<int>(_milestones.size()) - 1);
  // Needs the filled state, since it compares the owner and leaves a pass alone that is already
  // marked as purchased.
  findPass();
  // The listeners are added with the first season only; another would make each event count twice.
  if (!std::exchange(_enabled, true)) listen();
  checkNewSeasonMilestone();
}

void SeasonPassManager::listen() {
  rt::EventDispatcher& bus = _services.bus;
  bus.on<&SeasonPassManager::onStateChanged>(NotificationType::GS_STATE_CHANGED, *this);
  bus.on(NotificationType::SEASON_PASS_ADD_STARS, *this,
         [this](rt::Event& event) { onAddStars(event.data().integer()); });
  bus.on<&SeasonPassManager::onWatchedAd>(NotificationType::STAR_FROM_AD, *this);
  // The next one may be asked for anywhere.
  bus.on(NotificationType::CURRENCY_PURCHASE_COMPLETED, *this, [this](rt::Event& event) {
    const rt::Value& outcome = event.data();
    // A purchase of the pass that failed sets the flag back to true, just as onPassPurchased does
    // after one that went through. A false left behind would count the next purchase as the
    // popup's.
    if (!outcome["success"].boolean() && rt::lowerCase(outcome["sku"].text()) == SKU)
      _purchasedFromStore = true;
  });
  bus.on<&SeasonPassManager::onSecond>(NotificationType::SECOND_PASSED, *this);
  bus.on(NotificationType::MAP_READY, *this, [this](rt::Event&) { _hasMap = true; });
}

// After a new installation, or when it was bought on another device, only the record knows of a pass. One
// that was handed on wasn't paid for, and no device hands it on again.
void SeasonPassManager::findPass() {
  const GSUser& record = _services.user.services().record;
  const auto isPaid = [&](const std::string& id) { return record.getPurchaseCount(id) > 0; };
  const auto isGiven = [&](const std::string& id) {
    return !isPaid(id) && record.getConsumable(id)["earnCount"].integer() > 0;
  };
  // The passes of another player who was here are with their account.
  const std::string before = std::exchange(_state.owner, gameOwner());
  if (!before.empty() && _state.owner != before) {
    _state.purchased = _state.isHandedOn = false;
    for (const auto& [id, season] : _seasons.members())
      rt::Value(season).set("purchased", isPaid(id) || isGiven(id));
  }
  // Seasons have running numbers, so before "12" comes "11". Its pass is entered in its record,
  // where takeOverPass and payPastSeason look for it.
  const std::string last = rt::numberText(rt::toNumber(_id) - 1);
  if (isPaid(last) || isGiven(last)) {
    rt::Value season = _seasons[last].isObject() ? _seasons[last] : rt::Value::object();
    season.set("purchased", true);
    // When this season's pass was given already, the last one counts as handed on too, or
    // takeOverPass could give it once more.
    if (isGiven(last) || isGiven(_id)) season.set("isHandedOn", true);
    _seasons.set(last, season);
  }
  // What is marked as purchased needs no further proof. Otherwise the player's record decides, and
  // only if that knows of no pass is one taken over from another season.
  if (_state.purchased) return;
  _state.isHandedOn = isGiven(_id);
  _state.purchased = isPaid(_id) || isGiven(_id);
  if (!_state.purchased) takeOverPass();
}

// An update may bring the next season before the last one is over. Who has paid for that, and not won all of
// it, has the pass here, too.
void SeasonPassManager::takeOverPass() {
  for (const auto& [id, season] : _seasons.members()) {
    // A pass moves on if it was bought, wasn't handed on before and its row wasn't completed. The
    // season it belongs to must also still be running by its own end time.
    const bool isDue = season["purchased"] && !season["isHandedOn"] && !season["areLevelBonusCompleted"];
    if (id == _id || !isDue || endOf(id, season) <= now()) continue;
    // Marks both sides: the old season can't hand its pass on again, and the new one's pass came
    // from a hand-over, so it can't be passed further either.
    rt::Value(season).set("isHandedOn", true);
    _state.purchased = _state.isHandedOn = true;
    // The player's other devices learn of it there.
    const User& user = _services.user;
    user.services().record.earnConsumable(_id, 1, user.currentLevelIndex());
    return store();
  }
}

// Older releases haven't kept it. Their seasons followed each other every four weeks, and had running
// numbers.
double SeasonPassManager::endOf(const std::string& id, const rt::Value& season) const {
  constexpr double LENGTH = 28.0 * TimeFormat::SECOND_IN_A_DAY;
  if (season["endTime"]) return season["endTime"].number();
  // For the season right before this one the end is taken as 28 days before this one's. Any other
  // without a kept time gets 0, which counts as long over.
  return rt::toNumber(id) + 1 == rt::toNumber(_id) ? _endTime - LENGTH : 0;
}

// What comes from a server may be anything.
bool SeasonPassManager::readConfig(const rt::Value& config) {
  _milestones = fieldValue<std::vector<int>>(config["starsPerMilestone"]);
  _freeRewards.clear();
  _payerRewards.clear();
  // Each takes some stars.
  bool isSound =
      !_milestones.empty() && _milestones.front() > 0 &&
      std::adjacent_find(_milestones.begin(), _milestones.end(), std::greater_equal<>()) == _milestones.end();
  for (const rt::Value& entry : config["rewards"].items()) {
    // The place in the config's list, counted over both rows. Claimed rewards and chests are kept
    // under this number, so a config with another order would attach them to other rewards.
    const int index = static_cast<int>(_freeRewards.size() + _payerRewards.size());
    const SeasonReward reward(entry, index, _milestones);
    // The screen has a line for each milestone, and one of the pass's rewards in it.
    isSound = isSound &&
              (reward.payer ? reward.level == static_cast<int>(_payerRewards.size()) : reward.level >= 0);
    (reward.payer ? _payerRewards : _freeRewards).push_back(reward);
  }
  const std::string id = fieldValue<std::string>(config["seasonId"]);
  // Later code takes front and back of these lists without asking, and the screen pairs row and
  // milestone by number. So an empty list or a missing reward of the pass refuses the config.
  if (!isSound || id.empty() || _freeRewards.empty() || _payerRewards.size() != _milestones.size()) {
    rt::logError("the season \"", id, "\" needs milestones, each with a reward of the pass, and free ones");
    return false;
  }
  // Set only for a sound config. After a refusal _id, _config and _endTime are still those of the
  // season before.
  _config = config;
  _id = id;
  _endTime = config["endTime"].number();
  return true;
}

double SeasonPassManager::now() const {
  return static_cast<double>(TimeFormat::timestamp(_services.clock));
}

void SeasonPassManager::remember(bool SeasonState::*flag, bool is) {
  _state.*flag = is;
  store();
}

// ---- The season

double SeasonPassManager::seasonRemainingTime() const {
  return _endTime - now();
}

bool SeasonPassManager::isGreaterThanMinLevel() const {
  return _services.user.unlockedLevelIdPure() >= seasonLevelMin();
}

bool SeasonPassManager::isTheSeasonFinished() const {
  // The row of the pass counts as done only once its last reward has been claimed.
  const bool hasAll = _state.areLevelBonusCompleted && !isLastRewardPayerClaimable();
  return _state.seasonExpired || seasonRemainingTime() <= 0 || hasAll;
}

bool SeasonPassManager::verifyTimeEndedAndSeasonComplete() const {
  // Unlike isTheSeasonFinished, this asks for success: time that has run out is enough only with a
  // completed free row.
  return (seasonRemainingTime() <= 0 && _state.areFreeRewardsCompleted) ||
         (_state.areLevelBonusCompleted && !isLastRewardPayerClaimable());
}

// ---- Stars

int SeasonPassManager::starsOf(int milestone) const {
  // The milestones count from the season's start. With 10, 25 and 45 the second takes 25 - 10 = 15
  // stars, and the first its full 10.
  return _milestones[milestone] - (milestone > 0 ? _milestones[milestone - 1] : 0);
}

int SeasonPassManager::amountStarsCurrentMilestone() const {
  // With milestones at 10, 25 and 45, 27 stars at level 2 give 2. At the last milestone it can
  // exceed what that takes, so the meter clamps it.
  return _state.amountStars - (currentLevel() > 0 ? _milestones[currentLevel() - 1] : 0);
}

// The first level after the one that opens the season is the first to bring any. Whoever comes after its end
// is never told of it, and neither would they be of its prizes.
bool SeasonPassManager::takesStars() const {
  const bool isFreeRowOver = !hasBoughtSeasonPass() && isClaimed(_freeRewards.back());
  const bool isMissed = seasonRemainingTime() <= 0 && !_state.isIntroAlreadyShown;
  // No stars come in while a reward waits to be claimed. Nor do they after the end, on the special
  // maps, or without the pass once the last free reward was claimed.
  return !pendingReward() && !_state.seasonExpired && !isFreeRowOver && !isMissed &&
         _services.user.unlockedLevelId() > seasonLevelMin() && !_services.questions.inEpicFiestaMap() &&
         !LevelDef::inGrulok() && !verifyTimeEndedAndSeasonComplete();
}

void SeasonPassManager::onAddStars(int stars) {
  if (!_enabled || !takesStars()) return;
  // Without the pass the stars stop at the last free reward. If that needs 50 and there are 49,
  // three new stars add one, and _addedStars says 1.
  const int room = std::max(0, _freeRewards.back().requiredStars - _state.amountStars);
  _addedStars = hasBoughtSeasonPass() ? stars : std::min(stars, room);
  _state.amountStars += _addedStars;
  store();
  SeasonPassTracking::track(*this, SeasonPassTracking::STARS_UPDATE);
  checkNewSeasonMilestone();
}

// One milestone at a time: each has its own applause.
void SeasonPassManager::checkNewSeasonMilestone() {
  if (_state.amountStars < _milestones[currentLevel()]) return;
  // The flags must be up to date before isAtEnd reads them.
  completeTracks();
  const bool isAtEnd = isLastRewardFreeClaimable() || _state.areFreeRewardsCompleted ||
                       isLastRewardPayerClaimable() || _state.areLevelBonusCompleted;
  // Without the pass the level stays on the last free milestone. onPassPurchased and
  // onStateChanged make up for the step when a pass arrives.
  if (hasBoughtSeasonPass() || !isAtEnd) setCurrentLevel();
  // Arriving at level 1 isn't celebrated. The event below goes out all the same, with the level as
  // its data.
  _isNewLevel = currentLevel() != 1 &&
                (!_state.areFreeRewardsCompleted || isLastRewardFreeClaimable() ||
                 (hasBoughtSeasonPass() && !_state.areLevelBonusCompleted) || isLastRewardPayerClaimable());
  store();
  _services.bus.dispatchEventWith(NotificationType::SEASON_PASS_NEW_LEVEL, false, currentLevel());
}

void SeasonPassManager::completeTracks() {
  // A call completes one row at most, the free one first; the row of the pass is looked at only
  // when the free one was done before.
  if (!_state.areFreeRewardsCompleted)
    _state.areFreeRewardsCompleted = _state.amountStars >= _freeRewards.back().requiredStars;
  else if (!_state.areLevelBonusCompleted)
    _state.areLevelBonusCompleted = _state.amountStars >= _payerRewards.back().requiredStars;
}

void SeasonPassManager::setCurrentLevel() {
  // Stops at the last index, so that _milestones[currentLevel()] stays within the list.
  _state.currentMilestone = std::min(currentLevel() + 1, static_cast<int>(_milestones.size()) - 1);
}

// ---- Rewards

bool SeasonPassManager::isClaimed(const SeasonReward& reward) const {
  const std::vector<int>& claimed = _state.claimed;
  return std::find(claimed.begin(), claimed.end(), reward.index) != claimed.end();
}

bool SeasonPassManager::canBeRewarded(const SeasonReward& reward) const {
  return _state.amountStars >= reward.requiredStars && !isClaimed(reward) &&
         (!reward.payer || hasBoughtSeasonPass());
}

int SeasonPassManager::getAmountPayerRewardsToClaim() const {
  // Gives 0 without the pass, since canBeRewarded refuses the rewards of its row then.
  return static_cast<int>(
      std::count_if(_payerRewards.begin(), _payerRewards.end(),
                    [this](const SeasonReward& reward) { return canBeRewarded(reward); }));
}

bool SeasonPassManager::pendingReward() const {
  return getAmountPayerRewardsToClaim() > 0 ||
         std::any_of(_freeRewards.begin(), _freeRewards.end(),
                     [this](const SeasonReward& reward) { return canBeRewarded(reward); });
}

// They count as claimed in the same moment, also where a full bag had no room.
void SeasonPassManager::claimRewards() {
  if (!_enabled) return;
  std::vector<RewardsManager::Gift> gifts;
  std::vector<const SeasonReward*> claimed;
  for (const Rewards* row : {&_freeRewards, &_payerRewards}) {
    for (const SeasonReward& reward : *row) {
      if (!canBeRewarded(reward)) continue;
      // claimed and gifts grow together, so that an index means the same reward in both, and in
      // what grantAll returns.
      claimed.push_back(&reward);
      gifts.push_back(
          giftOf(_services.rewards, _id, hasBoughtSeasonPass(), reward.index, reward.rewardObject()));
      _state.claimed.push_back(reward.index);
    }
  }
  if (gifts.empty()) return;
  _state.areLevelBonusCompleted =
      _state.areLevelBonusCompleted || _state.amountStars >= _payerRewards.back().requiredStars;
  // Stored as claimed before anything is granted, so a listener that comes back here during the
  // granting finds nothing left to claim.
  store();
  const std::vector<RewardsManager::Rewards> given = _services.rewards.grantAll(gifts);
  for (size_t i = 0; i < given.size(); ++i)
    if (claimed[i]->isChest() && !given[i].empty())
      _state.chests.set(std::to_string(claimed[i]->index), given[i].front().imageName);
  store();
  _services.bus.dispatchEventWith(NotificationType::SEASON_PASS_CLAIMED_DONE);
}

// Reached and not claimed. It's kept as it is today, since no later config knows this season.
rt::Value SeasonPassManager::owed() const {
  rt::Value list = rt::Value::list();
  for (const Rewards* row : {&_freeRewards, &_payerRewards}) {
    for (const SeasonReward& reward : *row) {
      // Doesn't ask for the pass. Its rewards are listed even when there is none, marked as
      // "payer", and payPastSeason decides later whether they are due.
      if (_state.amountStars < reward.requiredStars || isClaimed(reward)) continue;
      list.push(rt::Value::object(
          {{"index", reward.index}, {"payer", reward.payer}, {"reward", reward.rewardObject()}}));
    }
  }
  return list;
}

void SeasonPassManager::payPastSeasons() {
  for (const auto& [id, season] : rt::Value(_seasons).members())
    if ((!_enabled || id != _id) && season["owed"].size() > 0) payPastSeason(id, season);
}

// It may come back, when it was only switched off. What the pass would bring stays owed: the player's account
// may still tell of one that was bought on another device.
void SeasonPassManager::payPastSeason(const std::string& id, rt::Value season) {
  const bool hasPass = season["purchased"].boolean();
  std::vector<RewardsManager::Gift> gifts;
  rt::Value claimed = season["claimed"].isList() ? season["claimed"] : rt::Value::list();
  rt::Value rest = rt::Value::list();
  for (const rt::Value& owed : season["owed"].items()) {
    // Stays on the list for a later call, when findPass may have entered the purchase in this
    // record.
    if (owed["payer"] && !hasPass) {
      rest.push(owed);
      continue;
    }
    gifts.push_back(giftOf(_services.rewards, id, hasPass, owed["index"].integer(), owed["reward"]));
    claimed.push(owed["index"]);
  }
  if (gifts.empty()) return;
  season.set("owed", rest);
  // If a season with this id begins again, begin reads the list, and what was paid here counts as
  // claimed.
  season.set("claimed", claimed);
  store();
  _services.rewards.grantAll(gifts);
}

// ---- The pass

bool SeasonPassManager::isOffered() const {
  return _enabled && canShowSeasonPass() && isPassForSale();
}

// It pays for what was reached, and for what the levels that are left can still lead to.
bool SeasonPassManager::isPassForSale() const {
  constexpr int STARS_OF_A_LEVEL = 3;
  const int last = UserUtil::getEpisodeInfo(GameConfig::MAX_EPISODES).maxLevelNumericId;
  const int levelsLeft = isTheSeasonFinished() ? 0 : last + 1 - _services.user.unlockedLevelIdPure();
  // With 4 stars and 5 levels left it's 4 + 5 * 3 = 19, enough if the first reward of the pass
  // takes 10. After the end no levels count, so the pass is on sale only for what was already
  // reached.
  const int withinReach = _state.amountStars + std::max(levelsLeft, 0) * STARS_OF_A_LEVEL;
  return !hasBoughtSeasonPass() && withinReach >= _payerRewards.front().requiredStars;
}

void SeasonPassManager::onStateChanged() {
  // findPass may change the flag. Only a step from no pass to a pass is announced, so a repeated
  // event does nothing more.
  const bool hadPass = _state.purchased;
  findPass();
  if (hadPass || !_state.purchased) return;
  if (_state.areFreeRewardsCompleted) setCurrentLevel();
  store();
  _services.bus.dispatchEventWith(NotificationType::SEASON_PASS_ACTIVATE);
}

// All that was reached in its row can be claimed at once; after the season's end it's given.
void SeasonPassManager::onPassPurchased() {
  if (!_enabled) return;
  User& user = _services.user;
  // Goes into the player's record, where findPass finds it on another device or after a new
  // installation.
  user.services().record.purchaseConsumable(_id, 1, user.currentLevelIndex());
  if (_state.areFreeRewardsCompleted) setCurrentLevel();
  store();
  // Read and set back to true in one go, so that the popup's mark holds for a single purchase.
  const bool isFromStore = std::exchange(_purchasedFromStore, true);
  SeasonPassTracking::track(
      *this, isFromStore ? SeasonPassTracking::PURCHASED_BY_STORE : SeasonPassTracking::PURCHASED_BY_POPUP);
  // After the end there is nothing to unlock on the screen, so the rewards are granted right away
  // and no event of the pass goes out.
  if (_state.seasonExpired || seasonRemainingTime() <= 0) return claimRewards();
  // Asked for before the activation is sent, the event that SeasonPassMainScreen answers with its
  // unlocking.
  if (isFromStore) _services.bus.dispatchEventWith(NotificationType::SEASON_PASS_SHOW_MAIN_POPUP);
  _services.bus.dispatchEventWith(NotificationType::SEASON_PASS_ACTIVATE);
}

// ---- A star for a video

bool SeasonPassManager::canShowADPopup(int stars) {
  const rt::Value& rules = _config["adPopup"];
  if (!_enabled || _state.seasonExpired || LevelDef::inGrulok() || _services.questions.inEpicFiestaMap())
    return false;
  // With a minStars of 1 the offer comes after a level won with 1 or 2 stars, as 3 can't be
  // improved. The config switches it separately for those who have paid and those who haven't.
  return rules[_services.user.isPayer() ? "payer" : "non_payer"].boolean() && stars < 3 &&
         stars >= rules["minStars"].integer() && canWatchAd() && currentLevel() >= VIDEOS_FROM_LEVEL;
}

bool SeasonPassManager::canWatchAd() {
  return _state.adsWatched < _config["adPopup"]["capPerEvent"].integer();
}

void SeasonPassManager::onWatchedAd() {
  if (_state.seasonExpired) return;
  ++_state.adsWatched;
  ++_state.amountStars;
  store();
  checkNewSeasonMilestone();
}

std::string SeasonPassManager::trackingID() const {
  return rt::join(EVENT_KEY, '_', _id);
}

rt::Value SeasonPassManager::valuesForDebug() const {
  return rt::Value::object(
      {{"maxAds", _config["adPopup"]["capPerEvent"]}, {"currentAds", _state.adsWatched}});
}

// ---- The end

void SeasonPassManager::onSecond() {
  // Called every second. The exchange stands last, so the flag is set only once the map is there
  // and the time is over, and the end is told once per season.
  if (!_hasMap || seasonRemainingTime() > 0 || std::exchange(_isEndTold, true)) return;
  onExpiredTime();
}

void SeasonPassManager::onExpiredTime() {
  claimRewards();
  // The free row may have been finished without its flag being set. It must be right before the
  // event, since verifyTimeEndedAndSeasonComplete tells a won season from a lost one by it.
  _state.areFreeRewardsCompleted =
      _state.areFreeRewardsCompleted || _state.amountStars >= _freeRewards.back().requiredStars;
  store();
  _services.bus.dispatchEventWith(NotificationType::SEASON_PASS_MANAGER_EXPIRED_TIME);
}

void SeasonPassManager::finishEvent() {
  claimRewards();
  remember(&SeasonState::seasonExpired);
}

double SeasonPassManager::getReminderDelay(double usual) {
  constexpr double NEVER = -1;
  if (!_enabled || isTheSeasonFinished() || seasonRemainingTime() < REMINDER_EVERY) return NEVER;
  if (!isGreaterThanMinLevel()) return NEVER;
  const double left = _state.scheduleTime - now();
  // A reminder is still ahead, so the caller gets the time that remains until then, in
  // milliseconds. Otherwise the next date is set two days from now, and the usual delay applies.
  if (left > 0) return left * TimeFormat::MILLI_IN_SECOND;
  _state.scheduleTime = now() + REMINDER_EVERY;
  store();
  return usual;
}

std::string SeasonPassManager::cheatStarsForNextLevel() const {
  return _enabled ? std::to_string(_milestones[currentLevel()] - _state.amountStars) : "disabled";
}

// ---- What is kept

void SeasonPassManager::recover(std::string_view, uint32_t, const rt::Value& blob) {
  // Takes a copy of its own. Anything but an object is ignored, and the records stay as they were.
  if (blob.isObject()) _seasons = blob.clone();
}

rt::Value SeasonPassManager::persist(std::string_view) {
  if (!_enabled) return _seasons;
  rt::Value season = recordObject(_state);
  // Worked out anew at every save, with the rewards as the current config has them. When the
  // season is gone, the last list written here is what payPastSeasons goes by.
  season.set("owed", owed());
  // Lets endOf tell later whether this season is over, when its config is no longer loaded.
  season.set("endTime", _endTime);
  _seasons.set(_id, season);
  return _seasons;
}

}  // namespace match
