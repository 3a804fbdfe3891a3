/*
 * Decides when a video ad may be offered, for a booster before a level or for more moves, and
 * keeps the counts, times and rewards that go with it. A booster is drawn, held against the rules
 * of the config and then offered if isVideoReady finds a video. Once seen, it starts the pause, is
 * counted, and its reward is stored until reallyUsePregameBoosterReward clears it. For more moves,
 * prepareOOMReward picks a reward by progress and getOOMRewardMoves hands it out.
 */
#include "features/ads/AdFeatureManager.h"

#include <algorithm>

#include "app/MathUtil.h"
#include "app/NotificationType.h"
#include "app/device/OrvoMobile.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "features/profile/User.h"
#include "features/tracking/TrackingManager.h"
#include "gs/GS.h"
#include "model/level/LevelDef.h"
#include "model/types/BoosterType.h"

namespace match {
namespace {

using Track = TrackingManager;
using rt::Value;

// In seconds: fifty hours.
constexpr double INTERSTITIAL_PAUSE = 180000;

// A missing bound fails, here and in isAtMost, so a config without it blocks an offer instead of
// opening it. The bound itself passes: 20 is at least 20.
bool isAtLeast(double value, const Value& least) {
  return !least.isNone() && value >= least.number();
}

bool isAtMost(double value, const Value& most) {
  return !most.isNone() && value <= most.number();
}

bool isWithin(double value, const Value& least, const Value& most) {
  return isAtLeast(value, least) && isAtMost(value, most);
}

// One that began while the clock was ahead is over.
bool isPauseOver(double passed, const Value& pause) {
  // With a pause of 3600, 3599 seconds are too few and 3600 are enough. Without a pause in the
  // config this is never true.
  return !pause.isNone() && (passed < 0 || passed >= pause.number());
}

bool isOn(const Value& config) {
  return config["active"].integer() == 1;
}

// No bound is one below 0.
bool isWithinCap(int times, const Value& cap) {
  // Unlike in isAtLeast, a missing bound lets everything through. A count equal to the cap still
  // passes: with 2, a count of 2 does and 3 doesn't.
  return cap.isNone() || cap.integer() < 0 || times <= cap.integer();
}

const Value& config(ModelManager::Name model) {
  return ModelManager::instance().data(model);
}

}  // namespace

std::span<const Field<AdFeatureManager>> AdFeatureManager::fields() {
  using A = AdFeatureManager;
  // These outlive the run. _failCount, _adOOMReward and the count of shows at the last level
  // aren't among them.
  static constexpr Field<A> all[] = {
      field<&A::_adPGBShowedTime>("_adPGBShowedTime"),
      field<&A::_adOOMShowedTime>("_adOOMShowedTime"),
      field<&A::_adPBGPlaysPerLevel>("_adPBGPlaysPerLevel"),
      field<&A::_adOOMPlaysPerLevel>("_adOOMPlaysPerLevel"),
      field<&A::_currentPregameBoostReward>("_currentPregameBoostReward"),
      field<&A::_interstitialReward>("_interstitialReward"),
  };
  return all;
}

AdFeatureManager::AdFeatureManager(const Services& services) : _services(services) {
  _services.questions.canShowAdPayerProbability.answer(
      *this, [this](int payer, int nonPayer) { return canShowAdPayerProbability(payer, nonPayer); });
  _services.questions.isVideoReady.answer(*this,
                                          [this](std::string_view zone) { return isVideoReady(zone); });
  _services.bus.on(NotificationType::FAIL_GAME, *this, [this](rt::Event&) { ++_failCount; });
  // Leaving, or going on to the next level, ends the row of losses that canShowPregameBoosterAds
  // asks for.
  for (const NotificationType::Name event : {NotificationType::EXIT_GAME, NotificationType::NEXT_LEVEL})
    _services.bus.on(event, *this, [this](rt::Event&) { _failCount = 0; });
}

double AdFeatureManager::now() const {
  return TimeFormat::timestamp(_services.clock);
}

int AdFeatureManager::timesIn(const Value& playsPerLevel) const {
  return playsPerLevel[_services.user.currentLevel()].integer();
}

// Changes the map it is given, say from 2 to 3 for the current level, and stores nothing itself.
void AdFeatureManager::countIn(Value& playsPerLevel) const {
  playsPerLevel.set(_services.user.currentLevel(), timesIn(playsPerLevel) + 1);
}

// ---- For every offer

bool AdFeatureManager::isAged() const {
  return _services.user.isAdult() || GameConfig::UNDERAGE_VIDEO_ADS_ALLOWED;
}

bool AdFeatureManager::adsActive() const {
  const Value& general = config(ModelManager::ADS_GENERAL_CONFIG);
  const int days = TimeFormat::getTimeInDays(now() - _services.user.services().record.getInstalledAt());
  return _services.mayShowAds() && isOn(general) && isAtLeast(days, general["daysSinceInstall"]);
}

bool AdFeatureManager::isVideoReady(std::string_view zone) const {
  if (ForceAds) return true;
  if (!isAged() || !adsActive()) return false;
  // Tracked before the network is asked, so the start event also covers players whose network
  // isn't initialized; those get no end event.
  trackEligiblePlayer(zone);
  if (!isInitialized()) return false;
  const bool isReady = _adVideoManager->isV4VCAvailable(zone);
  trackSDKResult(zone, isReady);
  return isReady;
}

// Both numbers are percentages. A draw of 0.25 makes 25, which passes for 40 but not for 20. Each
// call draws again, so two in a row may differ.
bool AdFeatureManager::canShowAdPayerProbability(double payerProbability, double nonPayerProbability) const {
  return MathUtil::random() * 100 <= (isPayer() ? payerProbability : nonPayerProbability);
}

// Needs a manager: both callers check for one first.
Value AdFeatureManager::requestRecord(std::string_view zone) const {
  return Value::object({{"ad_network", _adVideoManager->videoServiceName()},
                        {"item_id", rt::join(zone, " - ", _adVideoManager->videoServiceNameFull())},
                        {"item_type", "sdk_request"},
                        {"level_cd", _services.user.unlockedLevelId()},
                        {"room_id", _services.user.currentLevel()}});
}

void AdFeatureManager::trackEligiblePlayer(std::string_view zone) const {
  if (_adVideoManager) _services.questions.trackEvent(Track::APP_ITEMLOAD_START, requestRecord(zone));
}

void AdFeatureManager::trackSDKResult(std::string_view zone, bool result) const {
  if (!_adVideoManager) return;
  Value record = requestRecord(zone);
  record.set("response", result ? "y" : "n");
  _services.questions.trackEvent(Track::APP_ITEMLOAD_END, record);
}

void AdFeatureManager::trackOffer(std::string_view zone) const {
  if (!_adVideoManager) return;
  const std::string item =
      rt::join(_adVideoManager->getZoneKey(zone), " - ", _adVideoManager->videoServiceNameFull());
  _services.questions.trackEvent(
      Track::APP_ITEM_SHOWED,
      Value::object({{"level_cd", _services.user.unlockedLevelId()}, {"item_id", item}}));
}

Value AdFeatureManager::videoRecord(const std::string& item) const {
  return Value::object({{"ad_network", _adVideoManager ? _adVideoManager->videoServiceName() : ""},
                        {"item_id", item},
                        {"backend_id", gs::GS::isInitialized() ? gs::GS::api().clientId().value_or("") : ""},
                        {"token_id", OrvoMobile::deviceInfo()["deviceToken"].text()},
                        {"level_cd", _services.user.unlockedLevelId()},
                        {"room_id", _services.user.currentLevel()}});
}

// Adds the fields of a bonus to the record of the video. The attempts are looked up under the
// numeric id less one, so 11 for a level with 12.
Value AdFeatureManager::bonusRecord(const std::string& item, std::string_view origin) const {
  const User& user = _services.user;
  Value bonus = videoRecord(item);
  bonus.set("currency_cd", "");
  bonus.set("amount", "");
  bonus.set("origin", origin);
  bonus.set("hc_bal", std::to_string(user.lollipops()));
  bonus.set("round_id", user.services().record.getAttemptsForLevel(user.getCurrentNumericId() - 1,
                                                                   _services.questions.epicFiestaEvent()));
  return bonus;
}

// ---- A booster before a level

const Value& AdFeatureManager::getPGBAdConfig() const {
  return config(
      ModelManager::ADS_PGB_CONFIG)[_services.questions.inEpicFiestaMap() ? "epicFiesta" : "mainMap"];
}

bool AdFeatureManager::canShowPregameBoosterAds() const {
  if (PREGAME_BOOSTER_CHEAT_ON) return true;
  const Value& rules = getPGBAdConfig();
  // Runs from the general switches to the draw and the pause, and stops at the first no. The
  // highest level itself still belongs to the range.
  return adsActive() && isOn(rules) && _services.isOnline() &&
         isWithin(_services.user.unlockedLevelIdPure(), rules["minLevelUnlocked"],
                  rules["maxLevelUnlocked"]) &&
         isAtLeast(_failCount, rules["timesMustLost"]) && checkPGBTimesToShow() &&
         canShowAdPayerProbability(rules["payerProbability"].number(),
                                   rules["nonPayerProbability"].number()) &&
         checkPGBTime();
}

bool AdFeatureManager::checkPGBTime() const {
  return isPauseOver(now() - _adPGBShowedTime, getPGBAdConfig()["coolDown"]);
}

// The first one is free of the count.
bool AdFeatureManager::checkPGBTimesToShow() const {
  // With a timesToShow of 0 the first video passes, as its count is 0, and the second doesn't.
  const int times = timesIn(_adPBGPlaysPerLevel);
  return times == 0 || isWithinCap(times, getPGBAdConfig()["timesToShow"]);
}

std::string AdFeatureManager::getRandomPregameBoosterReward(
    const std::vector<std::string>& candidates) const {
  constexpr std::pair<std::string_view, const char*> WEIGHTS[] = {
      {BoosterType::PLUS_EXTRA_MOVES, "weightPlusMoves"},
      {BoosterType::GENERIC_BOMB_BREAKER, "weightPinata"},
      {BoosterType::RAINBOW, "weightRainbow"}};
  const Value& rules = getPGBAdConfig();
  const Value owned = _services.questions.pregameBoosters();
  // A bound below 0 is none.
  const auto isWanted = [&](const std::string& booster) {
    // A booster without a balance is wanted. With a minBalance of -1 and a maxBalance of 2, a
    // balance of 2 stays in the draw and 3 drops out.
    const Value &balance = owned[booster], &least = rules["minBalance"], &most = rules["maxBalance"];
    return balance.isNone() || ((least.number() < 0 || isAtLeast(balance.number(), least)) &&
                                (most.number() < 0 || isAtMost(balance.number(), most)));
  };
  Value::List boosters;
  std::vector<double> weights;
  for (const std::string& booster : candidates) {
    if (!isWanted(booster)) continue;
    boosters.emplace_back(booster);
    for (const auto& [name, weight] : WEIGHTS)
      if (name == booster && !rules[weight].isNone()) weights.push_back(rules[weight].number());
  }
  return MathUtil::weightedRandomSelect(boosters, weights).text();
}

// Draws a booster first and then asks whether a video can be offered for it; if not, the offer is
// emptied. The result refers to pregameOffer itself, which the next call or a seen video changes,
// so a caller that needs it longer has to copy it.
const std::string& AdFeatureManager::offerPregameBooster(const LevelDef& level) {
  std::vector<std::string> candidates;
  for (const Value& booster : level.pregame_boosters.items()) candidates.push_back(booster.text());
  pregameOffer = getRandomPregameBoosterReward(candidates);
  // One that is on its way already is shown, too.
  if (pregameOffer.empty() || adPlaying()) return pregameOffer;
  if (ForceAds || (canShowPregameBoosterAds() && isVideoReady(PREGAME_BOOSTER_ZONE))) {
    trackOffer(PREGAME_BOOSTER_ZONE);
  } else {
    pregameOffer.clear();
  }
  return pregameOffer;
}

void AdFeatureManager::playPregameBoosterVCV4(const std::string& reward,
                                              std::function<void()> successCallback,
                                              std::function<void()> failCallback, std::string_view origin) {
  // Callbacks left from an earlier video must not run for this one.
  setInsertedCallbacks({}, {});
  if (PREGAME_BOOSTER_CHEAT_ON) return playPregameBoosterVCV4Test(reward, successCallback);
  if (!_adVideoManager) return;
  _adVideoManager->playV4VC(
      [self = rt::Weak<AdFeatureManager>(this), reward, succeed = std::move(successCallback),
       fail = std::move(failCallback)](bool isSeen) {
        if (!self) return;
        if (isSeen) return self->playPregameBoosterVCV4Test(reward, succeed);
        if (fail) fail();
        // Emptied before it is called, so that it runs once and may itself set new ones.
        if (const auto inserted = std::exchange(self->_insertedFailCallback, {})) inserted();
      },
      origin, PREGAME_BOOSTER_ZONE);
}

// Not just for the cheat: a video that was really seen ends here, too.
void AdFeatureManager::playPregameBoosterVCV4Test(const std::string& reward,
                                                  const std::function<void()>& callback) {
  _adPGBShowedTime = now();
  countIn(_adPBGPlaysPerLevel);
  // Copied before pregameOffer is cleared, as reward is a reference and may be that very string.
  _currentPregameBoostReward = reward;
  pregameOffer.clear();
  // Stored before the callbacks run, so that the reward isn't lost if the game ends in one of
  // them.
  storeNow();
  if (callback) callback();
  if (const auto inserted = std::exchange(_insertedSuccessCallback, {})) inserted();
}

// Clears the reward and stores that even without a manager; the rest is tracking and needs one.
void AdFeatureManager::reallyUsePregameBoosterReward(std::string_view boost, bool fromAd) {
  _currentPregameBoostReward.clear();
  store();
  if (!_adVideoManager) return;
  const Value owned = BoosterType::boosterKind(boost) == "pregame_booster"
                          ? _services.questions.pregameBoosters()
                          : _services.questions.boosters();
  const int balance = owned[boost].integer();
  const std::string service = _adVideoManager->videoServiceNameFull();
  Value bonus = bonusRecord("Pregame – " + service, "playLevelPopup");
  bonus.set("duration", _adTime);
  bonus.set("completion", "success");
  bonus.set("item_qty", 1);
  // The bonus reports at least 1, so a balance of 0 becomes 1 and 4 stays 4; the purchase below
  // reports the balance as it is.
  bonus.set("item_bal", std::max(balance, 1));
  bonus.set("source", service);
  _services.questions.trackEvent(Track::GAME_BONUS, bonus);
  if (fromAd) return;
  _services.questions.trackEvent(Track::GAME_ITEMBUY, Value::object({{"ad_network", bonus["ad_network"]},
                                                                     {"item_id", boost},
                                                                     {"currency_cd", "Coins"},
                                                                     {"amount", "0"},
                                                                     {"level_cd", bonus["level_cd"]},
                                                                     {"room_id", bonus["room_id"]},
                                                                     {"round_id", bonus["round_id"]},
                                                                     {"hc_bal", bonus["hc_bal"]},
                                                                     {"item_qty", 1},
                                                                     {"item_bal", balance}}));
}

// ---- More moves

const Value& AdFeatureManager::getOOMAdConfig() const {
  return config(
      ModelManager::ADS_OOM_CONFIG)[_services.questions.inEpicFiestaMap() ? "epicFiesta" : "mainMap"];
}

bool AdFeatureManager::isActive() const {
  const Value& rules = getOOMAdConfig();
  // Groups count only while the default reward isn't asked for. Without them the default has to be
  // at least one move, or there would be nothing to offer.
  const bool hasGroups =
      !rules["useDefaultReward"].boolean() && rules["completionPercentRewardGroup"].size() > 0;
  return adsActive() && isOn(rules) && (hasGroups || rules["extraMovesReward"].integer() > 0);
}

bool AdFeatureManager::checkOOMCompletionPercent(double completion, int) const {
  const Value& rules = getOOMAdConfig();
  // The completion is a share of 1 and the bounds are percentages: 0.75 is tested as 75.
  return isWithin(completion * 100, rules["completionPercent"], rules["completionPercentMax"]);
}

bool AdFeatureManager::checkLevel() const {
  const Value& rules = getOOMAdConfig();
  const int level = _services.user.unlockedLevelIdPure();
  // The upper bound is left out here: with 20 and 50, the levels 20 to 49 pass.
  return isAtLeast(level, rules["minLevelUnlocked"]) && level < rules["maxLevelUnlocked"].integer();
}

bool AdFeatureManager::isPayer() const {
  return _services.user.isPayer();
}

double AdFeatureManager::showProbability() const {
  return getOOMAdConfig()[isPayer() ? "payerProbability" : "nonPayerProbability"].number();
}

bool AdFeatureManager::checkOOMTimesToShow() const {
  const Value& rules = getOOMAdConfig();
  // Two limits apply. This count covers the shows since the level last changed: with a
  // timesPerLevel of 2, the second still passes and the third doesn't. After that, timesToShow is
  // held against the stored count of the level, where the first is free.
  const int here = _services.user.currentLevel() == _adOOMLastLevel ? _adOOMLastLevelShowCount : 0;
  const Value& most = rules["timesPerLevel"];
  if (!most.isNone() && most.integer() >= 0 && here >= most.integer()) return false;
  const int times = timesIn(_adOOMPlaysPerLevel);
  return times == 0 || isWithinCap(times, rules["timesToShow"]);
}

bool AdFeatureManager::checkOOMTime() const {
  return isPauseOver(now() - _adOOMShowedTime, getOOMAdConfig()["coolDown"]);
}

bool AdFeatureManager::isVideoAvailable() const {
  return _adVideoManager && _adVideoManager->isV4VCAvailable(OOM_ZONE);
}

void AdFeatureManager::incrementOOMShowLevelCount() {
  const std::string level = _services.user.currentLevel();
  // The exchange gives back the former level, which tells whether it has changed. Going to another
  // level and back starts this count at 1 again, while the one per level goes on.
  if (std::exchange(_adOOMLastLevel, level) != level) _adOOMLastLevelShowCount = 0;
  ++_adOOMLastLevelShowCount;
  countIn(_adOOMPlaysPerLevel);
}

// Expects whole percentages; a negative one keeps the reward chosen before. The first group that
// fits wins, bounds included: with 50 to 70 and 70 to 90, a 70 gets the first. If none fits, the
// -1 makes getOOMRewardMoves use the default.
void AdFeatureManager::prepareOOMReward(int completedPercent) {
  if (completedPercent < 0) return;
  _adOOMReward = -1;
  for (const Value& group : getOOMAdConfig()["completionPercentRewardGroup"].items()) {
    if (!isWithin(completedPercent, group["completionPercent"], group["completionPercentMax"])) continue;
    _adOOMReward = group["extraMovesReward"].integer();
    return;
  }
}

int AdFeatureManager::getOOMRewardMoves() {
  const Value& rules = getOOMAdConfig();
  _adOOMShowedTime = now();
  // Only a value below 0 falls back, so a group that gives 0 moves is kept. The default then stays
  // in _adOOMReward until prepareOOMReward chooses anew.
  if (rules["useDefaultReward"].boolean() || _adOOMReward < 0)
    _adOOMReward = rules["extraMovesReward"].integer();
  store();
  return _adOOMReward;
}

// ---- Between levels

const Value& AdFeatureManager::getInterstitialAdConfig() const {
  return config(ModelManager::ADS_INTERSTITIAL_CONFIG);
}

double AdFeatureManager::getInterstitialCooldown() const {
  const Value& cooldown = getInterstitialAdConfig()["cooldown"];
  // A missing cooldown becomes the long pause rather than none; a 0 in the config is kept as it
  // is.
  return cooldown.isNone() ? INTERSTITIAL_PAUSE : cooldown.number();
}

void AdFeatureManager::setInterstitialReward(Value reward) {
  // Stored, so that the reward is still there after a restart.
  _interstitialReward = std::move(reward);
  store();
}

}  // namespace match
