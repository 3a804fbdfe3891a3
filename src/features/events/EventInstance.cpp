#include "features/events/EventInstance.h"

#include "config/TimeFormat.h"
#include "features/profile/User.h"
#include "features/rewards/RewardsManager.h"

namespace match {
namespace {

constexpr std::string_view COSTUME_REWARD = "costume";

double timeIn(const rt::Value& entry, std::string_view key) {
  const rt::Value& time = entry[key];
  return time.isNone() ? NAN : rt::toNumber(time);
}

}  // namespace

EventInstance::EventInstance(const FeatureServices& services, rt::Value entry)
    : _services(services), _entry(std::move(entry)) {}

std::span<const Field<EventInstance>> EventInstance::fields() {
  using E = EventInstance;
  static constexpr Field<E> all[] = {field<&E::eventType>("eventType"),
                                     field<&E::eventStartServerTime>("eventStartServerTime"),
                                     field<&E::eventExpireServerTime>("eventExpireServerTime"),
                                     field<&E::levelMustPass>("levelMustPass"),
                                     field<&E::rewards>("rewards"),
                                     field<&E::instanceState>("instanceState"),
                                     field<&E::manuallyMade>("manuallyMade"),
                                     field<&E::unclaimed>("unclaimed")};
  return all;
}

void EventInstance::onCreated() {
  EventDispatcher::onCreated();
  read(std::exchange(_entry, {}));
}

void EventInstance::onDispose() {
  data = {};
  EventDispatcher::onDispose();
}

double EventInstance::now() const {
  return static_cast<double>(TimeFormat::timestamp(_services.clock));
}

// ---- The clock

void EventInstance::initInstanceTime() {
  if (instanceState != STATE_WAITING && !EventInstance::instanceStateRunning()) return;
  if (_currentTimeStamp < 0) updateTimeStamp();
  clearTimer();
  _timer = _services.timers.every(1, *this, [this] { onTimerUpdate(); });
  onTimerUpdate();
}

void EventInstance::clearTimer() {
  _services.timers.cancel(std::exchange(_timer, {}));
}

void EventInstance::onTimerUpdate() {
  const double time = now();
  if (!(time < eventExpireServerTime)) {
    _timeLeft = 0;
    return signal(EVENT_TYPE_EXPIRE);
  }
  if (!(time >= eventStartServerTime) || _services.user.unlockedLevelIdPure() <= levelMustPass) return;
  const bool isStart = std::exchange(_timeLeft, eventExpireServerTime - time) == -1;
  signal(isStart ? EVENT_TYPE_START : EVENT_TYPE_TIMER_UPDATE);
}

// ---- Its state, and what is kept of it

void EventInstance::completeEvent() {
  updateTimeStamp();
  clearTimer();
}

void EventInstance::expireEvent() {
  updateTimeStamp();
  clearTimer();
}

void EventInstance::keep(Name key, rt::Value value) {
  // While the fields are read there is none yet.
  if (data.isObject()) data.set(key, std::move(value));
}

void EventInstance::updateTimeStamp() {
  _currentTimeStamp = now();
  keep("currentTimeStamp", _currentTimeStamp);
  signal(EVENT_TYPE_LOCAL_DATA_UPDATE);
}

void EventInstance::updateInstanceState(Name state) {
  instanceState = state;
  keep("instanceState", instanceState);
  signal(EVENT_TYPE_LOCAL_DATA_UPDATE);
}

void EventInstance::updateEventData(const rt::Value& entry, bool dispatch) {
  eventStartServerTime = timeIn(entry, "eventStartServerTime");
  eventExpireServerTime = timeIn(entry, "eventExpireServerTime");
  if (entry["manuallyMade"]) {
    manuallyMade = true;
    keep("manuallyMade", true);
  }
  levelMustPass = fieldValue<int>(entry["levelMustPass"]);
  rewards = entry["rewards"];
  for (Name key : {"eventStartServerTime", "eventExpireServerTime", "levelMustPass", "rewards"})
    keep(key, entry[key]);
  if (dispatch) signal(EVENT_TYPE_LOCAL_DATA_UPDATE);
}

// ---- Rewards

rt::Value EventInstance::getRewardsCheckingCostumeObj(const rt::Value& promised) const {
  rt::Value shown = promised.clone();
  if (shown.isObject() && !_services.questions.areCostumesOpen()) shown.remove(COSTUME_REWARD);
  return shown;
}

bool EventInstance::hasCostumeReward() const {
  return getRewardsCheckingCostumeObj(rewards).has(COSTUME_REWARD);
}

std::vector<RewardDef> EventInstance::getRewardsArray(int) {
  return _services.rewards.generateRewardsArray(getRewardsCheckingCostumeObj(rewards));
}

bool EventInstance::isClaimed() const {
  return eventStartServerTime > 0 && _services.rewards.isClaimed({eventType, eventStartServerTime});
}

// A part of a costume too, which waits unseen until the player has a wardrobe.
std::vector<RewardDef> EventInstance::claimRewards(int) {
  std::vector<RewardDef> won =
      _services.rewards.claimRewards({eventType, eventStartServerTime}, draw(), _eventKey);
  hideCostumes(won);
  return won;
}

// Once: who leaves the prize and comes back another day finds the same.
std::vector<RewardDef> EventInstance::draw() {
  std::vector<RewardDef> drawn;
  for (const rt::Value& each : data["drawn"].items()) {
    drawn.push_back({each["type"].text(), each["amount"].integer(),
                     RewardDef::Duration(static_cast<int64_t>(each["time"].number())),
                     each["imageName"].text(), each["content"].text()});
  }
  if (!drawn.empty()) return drawn;
  drawn = _services.rewards.generateRewardsArray(rewards);
  rt::Value kept = rt::Value::list();
  for (const RewardDef& each : drawn) {
    kept.push(rt::Value::object({{"type", each.type},
                                 {"amount", each.amount},
                                 {"time", static_cast<double>(each.time.count())},
                                 {"imageName", each.imageName},
                                 {"content", each.content}}));
  }
  keep("drawn", kept);
  updateTimeStamp();
  return drawn;
}

std::vector<RewardDef> EventInstance::drawRewards() {
  std::vector<RewardDef> shown = draw();
  hideCostumes(shown);
  for (RewardDef& reward : shown)
    if (reward.type == COSTUME_REWARD) _services.rewards.showWon(reward);
  return shown;
}

void EventInstance::hideCostumes(std::vector<RewardDef>& shown) const {
  if (_services.questions.areCostumesOpen()) return;
  std::erase_if(shown, [](const RewardDef& reward) { return reward.type == COSTUME_REWARD; });
}

}  // namespace match
