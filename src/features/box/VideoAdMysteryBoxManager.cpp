#include "features/box/VideoAdMysteryBoxManager.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/ads/AdFeatureManager.h"
#include "features/costumes/CostumeManager.h"
#include "features/events/LiveFeatures.h"
#include "features/profile/User.h"
#include "features/rewards/RewardUtil.h"

namespace match {
namespace {

constexpr std::string_view ZONE = AdFeatureManager::MYSTERY_BOX_ZONE;

const rt::Value& boxConfig() {
  return ModelManager::instance().data(ModelManager::VIDEO_AD_MYSTERY_BOX_CONFIG);
}

const AdFeatureManager& ads() {
  return *Singleton::instance().adFeatureManager();
}

bool hasVideo() {
  const Singleton& game = Singleton::instance();
  return game.networkAvailable() && game.adVideoManager()->isV4VCAvailable(ZONE);
}

}  // namespace

VideoAdMysteryBoxManager* VideoAdMysteryBoxManager::current() {
  return Singleton::instance().features().find<VideoAdMysteryBoxManager>();
}

std::span<const Field<VideoAdMysteryBoxManager>> VideoAdMysteryBoxManager::fields() {
  using M = VideoAdMysteryBoxManager;
  static constexpr Field<M> all[] = {field<&M::_lastRedeemed>("lastRedeemedTimeStamp"),
                                     field<&M::_owed>("recoveredReward"), field<&M::_claims>("claims")};
  return all;
}

void VideoAdMysteryBoxManager::init() {
  _replayCount = boxConfig()["replayCount"].integer();
  refill();
  determineNextReward();
  _services.bus.on(NotificationType::NETWORK_STATUS_CHANGED, *this, [this](rt::Event& event) {
    if (event.data().boolean()) showMapBadge();
  });
  // Who keeps the prizes comes later.
  if (_owed) _services.timers.after(0, *this, [this] { claimRewards(); });
}

double VideoAdMysteryBoxManager::now() const {
  return static_cast<double>(TimeFormat::timestamp(_services.clock));
}

// ---- When

int VideoAdMysteryBoxManager::waitingTime() const {
  return static_cast<int>(boxConfig()["hourResetLimit"].number() * TimeFormat::HOUR_IN_SECOND);
}

// A clock that was ahead doesn't make it longer.
double VideoAdMysteryBoxManager::getTimeLeft() {
  _lastRedeemed = std::min(_lastRedeemed, now());
  return _lastRedeemed + waitingTime() - now();
}

bool VideoAdMysteryBoxManager::timeLimitReached() {
  return getTimeLeft() <= 0;
}

void VideoAdMysteryBoxManager::setLastRedeemedTimeStamp(double seconds) {
  _lastRedeemed = std::max(seconds, 0.0);
  store();
}

void VideoAdMysteryBoxManager::resetTimeLimit() {
  _lastRedeemed = 0;
  _isShown = false;
}

bool VideoAdMysteryBoxManager::isForced() const {
  return boxConfig()["forceShow"].boolean() || AdFeatureManager::ForceAds;
}

bool VideoAdMysteryBoxManager::isOffered() const {
  const User& user = _services.user;
  return GameConfig::VIDEO_AD_MYSTERY_BOX_ENABLED && totalRewards().size() > 0 && waitingTime() > 0 &&
         boxConfig()[user.isPayer() ? "payersActive" : "nonPayersActive"].boolean() &&
         user.unlockedLevelIdPure() > boxConfig()["minLevelUnlocked"].integer() && ads().isAged();
}

bool VideoAdMysteryBoxManager::canShowPopup() {
  if (_isShown || !timeLimitReached()) return false;
  return isForced() || (isOffered() && hasVideo() && ads().adsActive());
}

bool VideoAdMysteryBoxManager::canShowMapBadge() {
  if (!timeLimitReached()) return false;
  bool can = isOffered();
  if (can) {
    ads().trackEligiblePlayer(ZONE);
    can = ads().isInitialized();
  }
  if (can) {
    can = hasVideo();
    ads().trackSDKResult(ZONE, can);
  }
  return isForced() || (can && ads().adsActive());
}

bool VideoAdMysteryBoxManager::canShowSocialPanel() const {
  return isForced() || (isOffered() && ads().adsActive());
}

// ---- What

const rt::Value& VideoAdMysteryBoxManager::totalRewards() const {
  return boxConfig()["rewards"];
}

// In the config each has the upper end of its share.
void VideoAdMysteryBoxManager::refill() {
  _pool.clear();
  for (const rt::Value& reward : totalRewards().items())
    _pool.push_back({reward, reward["chanceThreshold"].integer()});
  std::stable_sort(_pool.begin(), _pool.end(),
                   [](const Prize& one, const Prize& other) { return one.share < other.share; });
  for (size_t i = _pool.size(); i-- > 1;) _pool[i].share -= _pool[i - 1].share;
}

// A draw on the border goes to the lower one.
void VideoAdMysteryBoxManager::determineNextReward() {
  if (_pool.empty()) refill();
  int all = 0;
  for (const Prize& prize : _pool) all += prize.share;
  const int drawn = static_cast<int>(MathUtil::random() * all);
  int end = 0;
  const auto won = std::find_if(_pool.begin(), _pool.end(),
                                [&](const Prize& prize) { return (end += prize.share) >= drawn; });
  if (won == _pool.end()) return;
  _nextReward = won->reward;
  _pool.erase(won);
}

// ---- How it goes

// On the disk before the player sees a box.
void VideoAdMysteryBoxManager::onVideoSeen(bool isReplay) {
  if (isReplay) determineNextReward();
  _owed = _nextReward.clone();
  _lastRedeemed = now();
  storeNow();
}

void VideoAdMysteryBoxManager::claimRewards() {
  if (!_owed) return;
  const rt::Value reward = std::exchange(_owed, {});
  const int number = ++_claims;
  _received = 0;
  _isShown = false;
  refill();
  determineNextReward();
  store();

  const std::string& type = reward["type"].text();
  // Lives without a tier are free for so many minutes.
  const bool hasTier = type == "unlimited_lives" && reward.has("tier");
  const auto promised = _services.rewards.generateRewardsArray(
      rt::Value::object({{type, reward[hasTier ? "tier" : "amount"]}}),
      hasTier ? RewardsManager::LivesUnit::TIER : RewardsManager::LivesUnit::MINUTES);
  const std::string id =
      rt::join("MysteryReward - ", Singleton::instance().adVideoManager()->videoServiceNameFull(), '_');
  RewardUtil::claimRewards(_services.rewards, {"mystery_box", number}, promised, id,
                           RewardUtil::TRACK_ORIGINAL, id);
  hideMapBadge();
}

namespace live {

void box(Singleton& game) {
  const FeatureServices services(game);
  auto& box = game.features().add(rt::make<VideoAdMysteryBoxManager>(services));
  services.keep(box);
  auto* costumes = game.features().find<CostumeManager>();
  if (!costumes) return;
  costumes->mysteryBoxWait = [&box] { return box.getTimeLeft(); };
  costumes->shortenMysteryBoxWait = [&box](int hours) {
    box.setLastRedeemedTimeStamp(box.lastRedeemedTimeStamp() - hours * TimeFormat::HOUR_IN_SECOND);
  };
}

}  // namespace live

}  // namespace match
