// The ads between levels.

#include "app/MathUtil.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/ads/AdMediationManager.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/profile/User.h"
#include "features/rewards/GrantLedger.h"
#include "gs/core/Logger.h"
#include "model/types/BoosterType.h"

namespace match {
namespace {

using rt::Value;

constexpr std::string_view AFTER_A_LEVEL = "Level_Complete";

// An absent limit is never reached: without "maxPerDay" there is no daily cap, and without
// "intervalWins" no number of wins makes an ad due.
bool isReached(int count, const Value& due) {
  return !due.isNone() && count >= due.integer();
}

bool isNextTo(int count, const Value& due) {
  return !due.isNone() && std::abs(count - due.integer()) == 1;
}

// By the weights, which are whole numbers; absent when there are none.
Value getAdRandomReward(const Value& rewards) {
  int total = 0;
  for (const Value& reward : rewards.items()) total += reward["probability"].integer();
  // With weights 70 and 30 the total is 100: a draw of 69 gives the first reward, one of 70 the
  // second.
  const int drawn = static_cast<int>(MathUtil::randomBetween(0, total));
  int sum = 0;
  for (const Value& reward : rewards.items()) {
    sum += reward["probability"].integer();
    if (drawn < sum) return reward;
  }
  // Comes into play when the draw isn't below the total, as when all the weights are 0; the last
  // reward is taken then.
  return rewards.size() > 0 ? rewards[rewards.size() - 1] : Value();
}

}  // namespace

const rt::Class& AdMediationManager::type() {
  static const rt::Class& type =
      rt::Class::define<AdMediationManager>("com.vessoria.match.controller.AdMediationManager",
                                            rt::Object::type())
          .operation(PopupFlowManagerV2::FLOW_SHOW, [](const Value::List& arguments) {
            // A call without arguments gets an absent entry, whose kind matches neither case, so
            // the answer is false.
            return popupFlowShow(arguments.empty() ? Value() : arguments[0]);
          });
  return type;
}
RT_CLASS(AdMediationManager)

bool AdMediationManager::popupFlowShow(const Value& popupData) {
  // The player of videos may be of another class or not there at all; both end in false.
  auto* ads = dynamic_cast<AdMediationManager*>(Singleton::instance().adVideoManager());
  const std::string kind = popupData["params"]["type"].text();
  if (!ads) return false;
  // A reward already earned is shown without asking for a phone or for the rules that limit new
  // ads.
  if (kind == "reward") return ads->showInterstitialRewardPopup();
  return kind == "prompt" && ads->_services.isPhone() && ads->isInterstitialAvailable() &&
         ads->playVideoInterstitial();
}

// ---- Whether one comes

bool AdMediationManager::isInterstitialActive() const {
  const Value& rules = _services.features.getInterstitialAdConfig();
  // An empty config means no ads, while one that leaves out "active" counts as switched on.
  if (rules.size() == 0 || (rules.has("active") && !rules["active"])) return false;
  if (rules.has("minLevel") && _services.user.unlockedLevelId() < rules["minLevel"].integer()) return false;
  const Value& chance = rules[_services.user.isPayer() ? "payerProbability" : "nonPayerProbability"];
  // A missing chance lets the player through without a draw.
  return chance.isNone() || MathUtil::random() <= chance.number();
}

// An hour, and a day, after the last one the count begins anew.
void AdMediationManager::readInterstitialWindows() {
  // The stored times are the ends of the windows, as onInterstitialClosed sets them. After an ad
  // closed at 1000, the hourly count falls to 0 from 4600 on.
  UserGameDataVO& data = _services.user.user_game_data;
  const int64_t now = TimeFormat::timestamp(_services.timers.clock());
  if (data.interstitialVideosHourWatchedTime <= now) data.interstitialVideosHourWatched = 0;
  if (data.interstitialVideosDayWatchedTime <= now) data.interstitialVideosDaysWatched = 0;
}

// Reads the counts as they stand, so callers run readInterstitialWindows first; otherwise a full
// count from a past window would still block.
bool AdMediationManager::mayInterstitialCome() const {
  const Value& rules = _services.features.getInterstitialAdConfig();
  const UserGameDataVO& data = _services.user.user_game_data;
  return data.interstitialCooldown <= TimeFormat::timestamp(_services.timers.clock()) &&
         !isReached(data.interstitialVideosDaysWatched, rules["maxPerDay"]) &&
         !isReached(data.interstitialVideosHourWatched, rules["maxPerHour"]);
}

bool AdMediationManager::isInterstitialAvailable() {
  if (!_services.features.networkAvailable() || !isInterstitialActive()) return false;
  readInterstitialWindows();
  const Value& rules = _services.features.getInterstitialAdConfig();
  const UserGameDataVO& data = _services.user.user_game_data;
  // Wins and losses are not added up. With 3 wins or 5 losses due, 3 wins are enough, but 2 wins
  // and 4 losses are not.
  return mayInterstitialCome() && (isReached(data.interstitialIntervalWins, rules["intervalWins"]) ||
                                   isReached(data.interstitialIntervalLoses, rules["intervalLoses"]));
}

bool AdMediationManager::isInterstitialCloseToBeShown() {
  if (!isInterstitialActive()) return false;
  readInterstitialWindows();
  const Value& rules = _services.features.getInterstitialAdConfig();
  const UserGameDataVO& data = _services.user.user_game_data;
  // One level short on either side is enough: with 3 wins due, 2 wins are the moment to load
  // ahead.
  return mayInterstitialCome() && (isNextTo(data.interstitialIntervalWins, rules["intervalWins"]) ||
                                   isNextTo(data.interstitialIntervalLoses, rules["intervalLoses"]));
}

// ---- After each level

void AdMediationManager::levelWon(const LevelDef&, int, int) {
  if (!_services.isPhone()) return;
  // Wins during the cooldown don't count towards the next ad, but canLoadInterstitial still runs
  // and clears the mark of the last one.
  if (_services.user.user_game_data.interstitialCooldown <= TimeFormat::timestamp(_services.timers.clock()))
    ++_services.user.user_game_data.interstitialIntervalWins;
  canLoadInterstitial();
}

void AdMediationManager::attemptLost(const LevelDef&, bool) {
  if (!_services.isPhone() ||
      _services.user.user_game_data.interstitialCooldown > TimeFormat::timestamp(_services.timers.clock()))
    return;
  ++_services.user.user_game_data.interstitialIntervalLoses;
  canLoadInterstitial();
}

// A network that fails here has nothing else for us either, until the game starts again.
void AdMediationManager::guardInterstitial(const std::function<void()>& order) {
  // Since _initialized is shared with the rewarded videos, one failure here ends those too. The
  // exception stops here, so callers must set up their results for an order that was skipped or
  // broken off.
  if (!_initialized) return;
  try {
    order();
  } catch (const std::exception& error) {
    gs::getLogger("adops.video").error("There are no ads any more", error);
    _initialized = false;
  }
}

void AdMediationManager::loadInterstitial() {
  guardInterstitial([this] {
    // An ad that is ready stays ready for use, so no second one is ordered.
    if (!_services.network.isInterstitialReady()) _services.network.loadInterstitial();
  });
}

void AdMediationManager::canLoadInterstitial() {
  // A new level opens the way for one more ad; until then playVideoInterstitial refuses a second.
  _interstitialPromptShown = false;
  if (isInterstitialAvailable()) loadInterstitial();
}

// ---- On the screen

bool AdMediationManager::playVideoInterstitial() {
  if (_interstitialPromptShown || !isInterstitialAvailable()) return false;
  // Stays false when the guard skips the question or the network throws.
  bool isReady = false;
  guardInterstitial([&] { isReady = _services.network.isInterstitialReady(); });
  if (!isReady) return false;
  const Value& rules = _services.features.getInterstitialAdConfig();
  if (!rules["prompt"].boolean()) {
    // Without an announcement no popup takes the place, so the answer is false although an ad
    // comes up.
    _interstitialPromptShown = true;
    showInterstitial();
    return false;
  }
  // Without a "promptTime" the -1 makes the popup use its own time. If the announcement is
  // refused, the mark stays clear and a later call may try again.
  _interstitialPromptShown = _services.questions.announceInterstitial(
      rules["promptTime"].number(-1), [self = rt::Weak<AdMediationManager>(this)] {
        // The popup may outlive this manager, so the ad is shown only if the manager is still
        // there.
        if (self) self->showInterstitial();
      });
  return _interstitialPromptShown;
}

// The network knows only the first one of a run by its place.
void AdMediationManager::showInterstitial() {
  guardInterstitial([this] {
    _services.network.showInterstitial(std::exchange(_hasShownInterstitial, true) ? "" : AFTER_A_LEVEL);
  });
}

void AdMediationManager::onInterstitialClosed() {
  // Limits and reward count from the close, so an ad that never reports one changes none of them.
  const int64_t now = TimeFormat::timestamp(_services.timers.clock());
  UserGameDataVO& data = _services.user.user_game_data;
  // Kept as the moment it ends: closed at 1000 with a cooldown of 300, the next ad may come from
  // 1300 on.
  data.interstitialCooldown = now + _services.features.getInterstitialCooldown();
  data.interstitialVideosHourWatchedTime = now + TimeFormat::HOUR_IN_SECOND;
  data.interstitialVideosDayWatchedTime = now + TimeFormat::SECOND_IN_A_DAY;
  ++data.interstitialVideosHourWatched;
  ++data.interstitialVideosDaysWatched;
  // Both counts restart together, whichever of them made this ad due.
  data.interstitialIntervalWins = data.interstitialIntervalLoses = 0;
  const Value& rewards = _services.features.getInterstitialAdConfig()["adRewards"];
  // When nothing is drawn, a reward still waiting from an earlier ad is left in place.
  if (const Value reward = rewards["enabled"].boolean() ? getAdRandomReward(rewards["rewards"]) : Value())
    _services.features.setInterstitialReward(reward);
  giveMusicBack();
  _services.user.syncStats();
}

// Nobody gets what they can't be told of; it waits, and for those who stop playing after an ad until they are
// back.
bool AdMediationManager::showInterstitialRewardPopup() {
  // A copy, because the stored reward is emptied before this one is granted.
  const Value reward = _services.features.interstitialReward();
  if (!reward || !_services.questions.showAdReward(reward)) return false;
  // Emptied before the grant, so a second call finds nothing and can't give the same reward twice.
  _services.features.setInterstitialReward({});
  const std::string& booster = reward["subtype"].text();
  _services.ledger.exchange(Value::object({{rt::join(BoosterType::boosterKind(booster), ':', booster),
                                            reward["amount"].integer()}}),
                            "earn");
  return true;
}

}  // namespace match
