/*
 * Starts the ad network and takes rewarded videos through it, one request at a time. playV4VC
 * stores the callback and resets the state of the request; network events then move it on, and it
 * ends in finish, which frees the way for the next request before it answers the callback. One
 * deadline, set anew by waitFor at each stage, ends a request on which the network falls silent. A
 * reward or a close counts only once the current request has opened, so a late one from an earlier
 * video can't end it.
 */
#include "features/ads/AdMediationManager.h"

#include "app/NotificationType.h"
#include "app/device/PlatformUtil.h"
#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/profile/User.h"
#include "features/tracking/TrackingManager.h"
#include "gs/core/Logger.h"

namespace match {
namespace {

using Track = TrackingManager;
using rt::Value;

constexpr std::string_view OUT_OF_MOVES = "prefailslider", BEFORE_A_LEVEL = "playLevelPopup",
                           FOR_A_STAR = "starbooster", DO_NOT_SELL = "do_not_sell";

gs::Logger logger() {
  return gs::getLogger("adops.video");
}

std::string appKey() {
  const std::string_view platform = PlatformUtil::platform();
  const Value& keys = ModelManager::instance().data(ModelManager::ADS_GENERAL_CONFIG)["appKeys"];
  return keys[platform.empty() ? PlatformUtil::AMAZON : platform].text();
}

// With "prefailslider" and "AdMediationVideo" this gives "OOM - AdMediationVideo"; an origin it
// doesn't know, the empty one too, falls under "OOL - ".
std::string itemOf(std::string_view origin, const std::string& service) {
  if (origin == FOR_A_STAR) return "star";
  return (origin == OUT_OF_MOVES ? "OOM - " : origin == BEFORE_A_LEVEL ? "Pregame – " : "OOL - ") + service;
}

}  // namespace

AdMediationManager::AdMediationManager(const Services& services) : _services(services) {
  _services.questions.restartAds.answer(*this, [this] { reInit(); });
  _services.questions.prepareInterstitial.answer(*this, [this] {
    if (_services.isPhone() && isInterstitialActive() && isInterstitialCloseToBeShown()) loadInterstitial();
  });
}

void AdMediationManager::init() {
  // Noted before the early return: without a told age nothing starts, and reInit can run this
  // again later. Once an age is known it turns false, and reInit does nothing from then on, even
  // if the start has failed.
  _reinitialize = !_services.user.hasEnteredAge();
  if (_initialized || _reinitialize || !_services.features.isAged()) return;
  try {
    tellDataChoice();
    _services.network.start(appKey(), OrvoMobile::deviceInfo()["ziru"].text());
    listen();
    _initialized = true;
  } catch (const std::exception& error) {
    logger().error("There are no videos on this device", error);
  }
}

void AdMediationManager::reInit() {
  if (_reinitialize) init();
}

void AdMediationManager::listen() {
  using Me = AdMediationManager;
  AdService& network = _services.network;
  network.on<&Me::onOpened>(AdService::OPENED, *this);
  network.on<&Me::onStarted>(AdService::STARTED, *this);
  network.on<&Me::onRewarded>(AdService::REWARDED, *this);
  network.on<&Me::onClosed>(AdService::CLOSED, *this);
  network.on<&Me::onFailed>(AdService::FAILED, *this);
  network.on<&Me::quieten>(AdService::INTERSTITIAL_OPENED, *this);
  network.on<&Me::onInterstitialClosed>(AdService::INTERSTITIAL_CLOSED, *this);
  _services.window.on<&Me::onAppBack>("activate", *this);
  _services.window.on<&Me::onAppLeft>("deactivate", *this);
  _services.questions.dataChoiceChanged.answer(*this, [this] { tellDataChoice(); });
}

void AdMediationManager::tellDataChoice() {
  _services.network.setMetaData(DO_NOT_SELL, _services.questions.mayDataBeSold() ? "false" : "true");
}

std::string_view AdMediationManager::getZoneKey(std::string_view zone) const {
  // The table in IAd has no star booster and would answer NO_ZONE_MATCH.
  return zone == AdFeatureManager::STAR_BOOSTER ? AdFeatureManager::STAR_BOOSTER : IAd::getZoneKey(zone);
}

bool AdMediationManager::isV4VCAvailable(std::string_view) const {
  return AdFeatureManager::ForceAds || (_initialized && _services.network.isVideoAvailable());
}

// ---- A video, from the request to its one answer

void AdMediationManager::playV4VC(Callback callback, std::string_view origin, std::string_view zone) {
  if (adPlaying()) {
    if (callback) callback(false);
    return;
  }
  const std::string key(getZoneKey(zone));
  User& user = _services.user;
  // Told before the network is asked, so requests that find no video count too. The room is one
  // below the level: level 12 gives "11".
  _services.questions.trackEvent(Track::APP_ITEM_CLICKED,
                                 Value::object({{"ad_network", videoServiceName()},
                                                {"item_id", rt::join(key, " - ", videoServiceNameFull())},
                                                {"level_cd", user.unlockedLevelId()},
                                                {"room_id", std::to_string(user.unlockedLevelId() - 1)}}));
  setAdPlaying(true);
  _currCallback = std::move(callback);
  _currOrigin = origin;
  _adResult = AD_NO_RESULT;
  _hasOpened = false;
  _started = 0;
  _adTime = 0;
  // ForceAds makes isV4VCAvailable say yes even without a network, so _initialized is asked
  // separately.
  bool isShown = _initialized && isV4VCAvailable(zone);
  if (isShown) {
    // The wait begins before the call, so that an opening event raised inside showVideo can
    // replace it with the longer one. In the other order an open video would get only 10 seconds.
    waitFor(OPENS_WITHIN);
    try {
      _services.network.showVideo(key == NO_ZONE_MATCH ? DEFAULT_KEY : key);
    } catch (const std::exception& error) {
      logger().error("A video can't be shown", error);
      isShown = false;
    }
  }
  if (isShown) return;
  // Nothing came up, and that is told here; finish then runs with AD_NO_RESULT, for which trackEnd
  // adds no second record.
  Value bonus = _services.features.bonusRecord("OOL - " + videoServiceNameFull(), origin);
  bonus.set("currency_cd", GameConfig::REWARD_CURRENCY);
  bonus.set("amount", GameConfig::VIDEO_AD_REWARD_AMOUNT);
  bonus.set("completion", videoServiceName() + " video not loaded");
  _services.questions.trackEvent(Track::GAME_BONUS, bonus);
  finish();
}

void AdMediationManager::waitFor(double seconds) {
  // The old deadline has to go first, or it would end the request in a later stage. _patience
  // keeps the length for onAppBack, which grants it again in full.
  _services.timers.cancel(_deadline);
  _patience = seconds;
  _deadline = _services.timers.after(seconds, *this, [this] { finish(); });
}

void AdMediationManager::onAppLeft() {
  _services.timers.cancel(std::exchange(_deadline, 0));
  _services.network.pause();
}

// The network was asleep too, so its time begins anew.
void AdMediationManager::onAppBack() {
  if (adPlaying()) waitFor(_patience);
  _services.network.resume();
}

void AdMediationManager::onOpened() {
  if (!adPlaying()) return;
  _hasOpened = true;
  quieten();
  waitFor(LASTS_AT_MOST);
}

void AdMediationManager::onStarted() {
  if (!adPlaying()) return;
  // Set here too, for a network that sends no opening event; without it the reward would be
  // ignored.
  _hasOpened = true;
  _adResult = AD_STARTED;
  _started = _services.timers.clock().seconds();
  waitFor(LASTS_AT_MOST);
  const int age = _services.user.get_user_age_filtered();
  Value clicked = _services.features.videoRecord(
      itemOf(_currOrigin == FOR_A_STAR ? "" : _currOrigin, videoServiceNameFull()));
  clicked.set("age_id", age);
  clicked.set("underage_id", age == 0);
  _services.questions.trackEvent(Track::APP_ITEM_CLICKED, clicked);
}

// Before one has opened, it is the last one that pays or closes.
void AdMediationManager::onRewarded() {
  if (!adPlaying() || !_hasOpened) return;
  _adResult = AD_SUCCESS;
  finish();
}

void AdMediationManager::onClosed() {
  giveMusicBack();
  if (!adPlaying() || !_hasOpened) return;
  // Measured before the wait for the reward, which is no viewing time. If no reward follows, the
  // deadline ends the request as unseen.
  countTime();
  waitFor(REWARD_FOLLOWS_WITHIN);
}

void AdMediationManager::onFailed(rt::Event& event) {
  logger().error("message:" + event.data().text());
  if (!adPlaying()) return;
  // Only a failure after the start becomes AD_FAIL; an earlier one keeps AD_NO_RESULT, and
  // trackEnd leaves it out.
  if (_adResult == AD_STARTED) _adResult = AD_FAIL;
  finish();
}

void AdMediationManager::countTime() {
  // The first measurement stands: started at 100 and closed at 130.4, it is 30, and finish a
  // second later doesn't change it.
  if (_started > 0 && _adTime == 0)
    _adTime = rt::toInt(rt::rounded(_services.timers.clock().seconds() - _started));
}

// Whoever hears of it may ask for the next one at once.
void AdMediationManager::finish() {
  countTime();
  _services.timers.cancel(std::exchange(_deadline, 0));
  giveMusicBack();
  // The request moves into locals before adPlaying falls, since the callback may call playV4VC,
  // which fills these fields anew.
  const int result = std::exchange(_adResult, AD_NO_RESULT);
  const std::string origin = std::exchange(_currOrigin, {});
  const Callback callback = std::exchange(_currCallback, {});
  setAdPlaying(false);
  if (result == AD_SUCCESS) {
    _services.features.setAdTime(_adTime);
    _services.bus.dispatchEventWith(NotificationType::AD_FINISHED);
  }
  trackEnd(result, origin);
  if (callback) callback(result == AD_SUCCESS);
}

// A booster is told of when it's used.
void AdMediationManager::trackEnd(int result, const std::string& origin) const {
  const bool isSeen = result == AD_SUCCESS, isForLevel = origin == BEFORE_A_LEVEL;
  // A seen video is told unless it was for a booster before a level, an unseen one only when it
  // failed after starting. A deadline that ran out is not told.
  if (isSeen ? isForLevel : result != AD_FAIL) return;
  const std::string service = videoServiceNameFull();
  Value bonus = _services.features.bonusRecord(
      isSeen || isForLevel ? itemOf(origin, service) : "OOL - " + service, origin);
  if (origin == OUT_OF_MOVES) {
    bonus.set("amount", _services.features.getOOMRewardMoves());
  } else if (origin == FOR_A_STAR) {
    bonus.set("amount", 0);
  } else if (!isForLevel) {
    bonus.set("currency_cd", GameConfig::REWARD_CURRENCY);
    bonus.set("amount", GameConfig::VIDEO_AD_REWARD_AMOUNT);
  }
  bonus.set("duration", _adTime);
  bonus.set("completion", isSeen ? "success" : "failure");
  _services.questions.trackEvent(Track::GAME_BONUS, bonus);
}

// An ad has sounds of its own. The player's setting stays, for the game may end before the ad does.
void AdMediationManager::quieten() {
  // With the music off nothing is noted, so giveMusicBack has nothing to undo.
  if (!Sounds::isMusicOn()) return;
  _reEnableMusic = true;
  Sounds::musicManager().setMuted(true);
}

void AdMediationManager::giveMusicBack() {
  if (std::exchange(_reEnableMusic, false)) Sounds::musicManager().setMuted(false);
}

}  // namespace match
