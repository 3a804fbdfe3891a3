#include "features/hunt/WantedBanditosEventInstance.h"

#include <algorithm>

#include "app/MathUtil.h"
#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/profile/User.h"
#include "features/rewards/RewardsManager.h"
#include "model/types/BoosterType.h"

namespace match {
namespace {

using Type = NotificationType;

// The server has switched the hunt off: the next start that has it again begins a new one.
constexpr std::string_view SWITCHED_OFF = "wasSwitchedOff";

const rt::Value& config() {
  return ModelManager::instance().data(ModelManager::WANTED_BANDITOS_CONFIG);
}

}  // namespace

WantedBanditosEventInstance::WantedBanditosEventInstance(const FeatureServices& services, rt::Value entry)
    : EventInstance(services, std::move(entry)) {
  _eventKey = "banditos_";
}

std::span<const Field<WantedBanditosEventInstance>> WantedBanditosEventInstance::fields() {
  using E = WantedBanditosEventInstance;
  static constexpr Field<E> all[] = {field<&E::_banditosLevelToWin>("banditosLevelToWin"),
                                     field<&E::_currentState>("currentState"),
                                     field<&E::_currentBandito>("currentBandito")};
  return all;
}

void WantedBanditosEventInstance::read(const rt::Value& entry) {
  EventInstance::read(entry);
  fillRecord(*this, entry);
  if (_currentState.empty()) _currentState = IN_PROGRESS;
}

void WantedBanditosEventInstance::onCreated() {
  EventInstance::onCreated();
  for (const Type::Name bought : {Type::KEEP_PLAYING, Type::KEEP_PLAYING_2, Type::KEEP_PLAYING_3,
                                  Type::KEEP_PLAYING_4, Type::KEEP_PLAYING_MARIACHI})
    services().bus.on(bought, *this, [this](rt::Event&) {
      if (isPlayingBanditoLevel) ++_keepPlayingBought;
    });
}

bool WantedBanditosEventInstance::isEnabled() {
  return config()["enabled"].boolean();
}

// ---- Who it is, and where

void WantedBanditosEventInstance::setBanditosLevelToWin(int level) {
  _banditosLevelToWin = level;
  keep("banditosLevelToWin", level);
  signal(EVENT_TYPE_LOCAL_DATA_UPDATE);
}

void WantedBanditosEventInstance::setCurrentState(Name state) {
  _currentState = state;
  keep("currentState", _currentState);
  signal(EVENT_TYPE_LOCAL_DATA_UPDATE);
}

void WantedBanditosEventInstance::setCurrentBandito(const std::string& bandito) {
  _currentBandito = bandito;
  keep("currentBandito", bandito);
  signal(EVENT_TYPE_LOCAL_DATA_UPDATE);
}

// Whoever has caught him still gets the loot.
void WantedBanditosEventInstance::switchOff() {
  if (_currentState == WON || data[SWITCHED_OFF].boolean()) return;
  keep(SWITCHED_OFF, true);
  signal(EVENT_TYPE_LOCAL_DATA_UPDATE);
}

void WantedBanditosEventInstance::initEvent() {
  const bool isNew = _currentBandito.empty() || data[SWITCHED_OFF].boolean();
  if (!isEnabled() || !isNew) return;
  keep(SWITCHED_OFF, false);
  setCurrentState(IN_PROGRESS);
  const User& user = services().user;
  setBanditosLevelToWin(user.unlockedLevelIdPure() + data["levelDistance"].integer());
  // Nobody hunts for nothing.
  if (!drawBandito()) return setCurrentState(ENDED);
  const bool isHard = user.isHardLevel(_banditosLevelToWin);
  services().questions.trackEvent("TASK_START", rt::Value::object({{"event_id", _eventKey},
                                                                   {"bandit", _currentBandito},
                                                                   {"tier", isHard ? "hard" : "normal"},
                                                                   {"level_cd", user.unlockedLevelIdPure()},
                                                                   {"target_level", _banditosLevelToWin}}));
}

// Each by its weight. False when there is nothing to be had from him.
bool WantedBanditosEventInstance::drawBandito() {
  double sum = 0;
  for (const rt::Value& each : config()["banditosWeight"].items()) sum += each["weight"].number();
  double rest = sum * MathUtil::random();
  for (const rt::Value& each : config()["banditosWeight"].items()) {
    setCurrentBandito(each["bandito"].text());
    rest -= each["weight"].number();
    if (rest <= 0) break;
  }
  return rewardSet().size() > 0;
}

// The map opens nothing beyond the last land, where he may be waiting already.
void WantedBanditosEventInstance::onTimerUpdate() {
  if (!isEnabled()) return;
  const bool isNew = _currentBandito.empty() || data[SWITCHED_OFF].boolean();
  const bool isWaiting = isNew && instanceState == STATE_WAITING && now() < eventExpireServerTime;
  if (isWaiting && services().user.unlockedEpisodePure() >= GameConfig::MAX_EPISODES) return;
  EventInstance::onTimerUpdate();
}

// ---- What he has taken

const rt::Value& WantedBanditosEventInstance::rewardSet() const {
  const bool isHard = services().user.isHardLevel(_banditosLevelToWin);
  return rewards[_currentBandito][isHard ? "hard" : "normal"];
}

std::vector<RewardDef> WantedBanditosEventInstance::getRewardsArray(int) {
  std::vector<RewardDef> all = services().rewards.generateRewardsArray(rewardSet());
  std::stable_sort(all.begin(), all.end(),
                   [](const RewardDef& one, const RewardDef& other) { return one.type < other.type; });
  return all;
}

std::vector<RewardDef> WantedBanditosEventInstance::claimRewards(int) {
  std::vector<RewardDef> won =
      services().rewards.claimRewards({eventType, eventStartServerTime}, getRewardsArray(), _eventKey);
  setCurrentState(ENDED);
  signal(EVENT_TYPE_KILL_REQUIRE);
  return won;
}

// ---- His level. Those of side maps have numbers of their own.

bool WantedBanditosEventInstance::isTarget(const LevelDef& level) const {
  return level.event == 0 && level.numericId == _banditosLevelToWin;
}

void WantedBanditosEventInstance::startLevel(const LevelDef& level) {
  isPlayingBanditoLevel = isTarget(level) && (_currentState == IN_PROGRESS || _currentState == PLAYING_LEVEL);
  if (!isPlayingBanditoLevel || _currentState != IN_PROGRESS) return;
  _boosterUsed.clear();
  _keepPlayingBought = 0;
  setCurrentState(PLAYING_LEVEL);
}

// Those that were chosen before the level don't count.
void WantedBanditosEventInstance::countBooster(std::string_view id) {
  if (isPlayingBanditoLevel && BoosterType::boosterKind(id) != "pregame_booster")
    ++_boosterUsed[std::string(id)];
}

bool WantedBanditosEventInstance::winLevel(const LevelDef& level) {
  isPlayingBanditoLevel = false;
  // Now the player stands before him.
  if (_currentState == IN_PROGRESS && level.event == 0 && level.numericId == _banditosLevelToWin - 1)
    shown.set("event_on", false);
  if (_currentState != PLAYING_LEVEL || !isTarget(level)) return false;
  setCurrentState(WON);
  trackEnd("bandit captured");
  return true;
}

void WantedBanditosEventInstance::loseLevel(const LevelDef& level) const {
  if (isTarget(level)) trackEnd("bandit left");
}

void WantedBanditosEventInstance::trackEnd(const char* result) const {
  rt::Value boosters = rt::Value::object();
  for (const auto& [id, count] : _boosterUsed) boosters.set(id, count);
  services().questions.trackEvent("TASK_UPDATE",
                                  rt::Value::object({{"event_id", _eventKey},
                                                     {"level_cd", _banditosLevelToWin},
                                                     {"result", result},
                                                     {"boosters_used_on_level", boosters},
                                                     {"plus_moves_purchased_on_level", _keepPlayingBought}}));
}

}  // namespace match
