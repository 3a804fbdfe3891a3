#include "features/dailyRewards/DailyRewardManager.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "config/TimeFormat.h"
#include "features/Singleton.h"
#include "features/events/LiveFeatures.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/profile/User.h"
#include "features/rewards/RewardsManager.h"
#include "features/start/TimeManager.h"
#include "features/tracking/TrackingManager.h"
#include "model/types/BoosterType.h"

namespace match {
namespace {

constexpr const char* CLAIM = "daily_reward";
// The last chest is the large one, whatever the config calls it.
constexpr int LAST_DAY = 7;
// In seconds.
constexpr double REMINDER = 12.0 * TimeFormat::HOUR_IN_SECOND;
constexpr std::string_view LAST_CHEST = "GoldChest_day7", COSTUME = "costume";

std::string keyOf(int day) {
  return "day" + std::to_string(day);
}

struct Content {
  std::string account;
  double amount;
};

// "torero_3", and "torero" for the whole one.
bool isCostumePart(const rt::Value& reward) {
  return reward["type"].text().find('_') != std::string::npos;
}

// As the ledger knows it. What nobody keeps has no account there.
Content contentOf(const rt::Value& reward) {
  const std::string& kind = reward["bonusType"].text();
  const double quantity = reward["quantity"].number();
  if (kind == "life") return {"unlimited_lives:gift", quantity * TimeFormat::MIN_IN_SECOND};
  if (kind == "booster" || kind == "pregame_booster") return {kind + ':' + reward["type"].text(), quantity};
  if (kind.starts_with("unlimited_")) return {"unlimited_booster:" + kind, quantity};
  if (kind == COSTUME)
    return {(isCostumePart(reward) ? "costume_part:" : "costume:") + reward["type"].text(), 1};
  return {kind, quantity};
}

}  // namespace

std::span<const Field<DailyRewardManager>> DailyRewardManager::fields() {
  using M = DailyRewardManager;
  static constexpr Field<M> all[] = {field<&M::_collectedRewards>("collectedRewards"),
                                     field<&M::_lastClaimTime>("lastClaimTime"),
                                     field<&M::_tutorialShown>("tutorialShown")};
  return all;
}

// The claim is one of the things that are granted, so it's written together with the others.
void DailyRewardManager::joinLedger() {
  _services.ledger.join(CLAIM, {[this](std::string_view, double) {
                                  return rt::Value::object({{"collectedRewards", _collectedRewards + 1},
                                                            {"lastClaimTime", _services.clock.time()},
                                                            {"tutorialShown", _tutorialShown}});
                                },
                                [this](std::string_view, const rt::Value& claim) {
                                  fillRecord(*this, claim);
                                  store();
                                },
                                {}});
}

int DailyRewardManager::today() const {
  return TimeFormat::getTimeInDays(_services.clock.time() / TimeFormat::MILLI_IN_SECOND);
}

void DailyRewardManager::init() {
  _begunOn = today();
  _inTutorial = !_tutorialShown && _collectedRewards == 0;
  _services.questions.raisePopupFlowFlag(TRIGGER_POPUP);
}

// Whoever never ends the game has a chest each day, too.
void DailyRewardManager::updateManager() {
  if (_begunOn != today()) init();
}

void DailyRewardManager::moveClaim(double by) {
  if (_lastClaimTime <= 0) return;
  _lastClaimTime += by;
  store();
}

bool DailyRewardManager::popupFlowShow(const rt::Value&) {
  const PopupFlowManagerV2& flow = *Singleton::instance().popupFlowManager();
  if (!flow.getFlag(TRIGGER_POPUP) || !isOffered() || !canCollectDailyReward()) return false;
  openCalendar();
  return true;
}

// ---- The days

const rt::Value& DailyRewardManager::rewardsData() const {
  return ModelManager::instance().data(ModelManager::DAILY_REWARDS_CONFIG);
}

int DailyRewardManager::daysAmount() const {
  return static_cast<int>(rewardsData()["days"].size());
}

std::string DailyRewardManager::chestOf(int day) const {
  return day == LAST_DAY ? std::string(LAST_CHEST) : rewardsData()["days"][day - 1]["chest"].text();
}

const rt::Value& DailyRewardManager::rewardsOf(int day) {
  const rt::Value& data = rewardsData();
  const rt::Value& rewards =
      (day == 1 && _inTutorial ? data["FTUE"]["reward"] : data["days"][day - 1])[keyOf(day)];
  const rt::Value::List& all = rewards.items();
  const auto isCostume = [](const rt::Value& reward) { return reward["bonusType"].text() == COSTUME; };
  if (std::none_of(all.begin(), all.end(), isCostume)) return rewards;
  if (!_drawn.count(day)) _drawn[day] = drawCostumes(rewards);
  return _drawn[day];
}

// Those that can't be given are left out.
rt::Value DailyRewardManager::drawCostumes(const rt::Value& rewards) const {
  rt::Value drawn = rt::Value::list();
  for (const rt::Value& each : rewards.items()) {
    rt::Value reward = each.clone();
    if (each["bonusType"].text() == COSTUME) {
      if (!_services.rewards.drawCostume) continue;
      const RewardsManager::CostumeReward costume = _services.rewards.drawCostume(each["type"].text());
      if (costume.content.empty()) continue;
      reward.set("type", GrantLedger::nameOf(costume.content));
      reward.set("quantity", 1);
      reward.set("rewardAsset", costume.wonPicture);
    }
    drawn.push(reward);
  }
  return drawn;
}

bool DailyRewardManager::isOffered() const {
  return GameConfig::DAILY_REWARDS_ENABLED && daysAmount() > 0 && isAboveMinimumLevel();
}

bool DailyRewardManager::isAboveMinimumLevel() const {
  return _services.user.unlockedLevelIdPure() >= rewardsData()["minLevelToPopUp"].integer();
}

double DailyRewardManager::timeLeft(int days) {
  const double now = _services.clock.time();
  // The clock was set back, or was ahead then. Nobody waits for more than a day because of that.
  if (_lastClaimTime > now) {
    _lastClaimTime = now;
    store();
  }
  const double due = _lastClaimTime + static_cast<double>(days) * TimeFormat::MILLI_IN_A_DAY;
  return std::max(0.0, due - now) / TimeFormat::MILLI_IN_SECOND;
}

std::optional<double> DailyRewardManager::getReminderDelay() const {
  if (!isOffered()) return {};
  return REMINDER * TimeFormat::MILLI_IN_SECOND;
}

std::string DailyRewardManager::getTimeLeftToNewDailyFormatted() {
  return TimeFormat::formatTime(getTimeLeftToNewDaily(), TimeFormat::HOURS, false, true);
}

std::string DailyRewardManager::getTimeLeftToDailyResetFormatted() {
  return TimeFormat::formatTime(getTimeLeftToDailyReset(), TimeFormat::HOURS, false, true);
}

void DailyRewardManager::beginAnewIfOver() {
  if (_collectedRewards > daysAmount() || isDailyRewardMissed()) resetRewards(1);
}

void DailyRewardManager::resetRewards(int collect) {
  _collectedRewards = collect;
  _lastClaimTime = 0;
  _drawn.clear();
}

bool DailyRewardManager::sendRewardsToUser() {
  const int day = _collectedRewards;
  if (day < 1 || day > daysAmount() || !canCollectDailyReward()) return false;
  const rt::Value rewards = rewardsOf(day).clone();
  rt::Value contents = rt::Value::object({{CLAIM, 1}});
  for (const rt::Value& reward : rewards.items()) {
    const Content content = contentOf(reward);
    if (!_services.ledger.addFitting(contents, content.account, content.amount))
      rt::logWarning("the daily chest has no room for ", content.account);
  }
  const auto time = static_cast<int64_t>(_services.clock.time());
  if (!_services.ledger.pay(rt::join("dailyReward/", time), contents, "earn", {"dailyReward", {}}))
    return false;
  for (const rt::Value& reward : rewards.items()) track(reward, day);
  _services.bus.dispatchEventWith(NotificationType::UPDATE_SOCIAL_PANEL_EVENTS);
  return true;
}

void DailyRewardManager::track(const rt::Value& reward, int day) const {
  User& user = _services.user;
  const std::string& kind = reward["bonusType"].text();
  const std::string& item = reward["type"].text();
  const GameQuestions& questions = _services.questions;
  const rt::Value balance = kind == "coins"             ? rt::Value(user.lollipops())
                            : kind == "booster"         ? questions.boosters()[item]
                            : kind == "pregame_booster" ? questions.pregameBoosters()[item]
                                                        : rt::Value(0);
  if (kind == "booster" || kind == "pregame_booster") user.addSeenStorableBooster(item);
  const std::string client = GSUser::clientId();
  const int level = user.unlockedLevelId();
  questions.trackEvent(TrackingManager::GAME_BONUS,
                       rt::Value::object({{"client_id", client},
                                          {"bundle_id", "dailyReward" + std::to_string(day)},
                                          {"item_id", item},
                                          {"item_qty", reward["quantity"]},
                                          {"item_bal", balance},
                                          {"room_id", level - 1},
                                          {"level_cd", level},
                                          {"hc_bal", user.lollipops()},
                                          {"currency_cd", ""},
                                          {"completion_status", ""},
                                          {"duration", ""},
                                          {"source", "dailyRewards"}}));
  questions.trackEvent(TrackingManager::APP_ITEM_CLICKED,
                       rt::Value::object({{"user_age", user.get_user_age_filtered()},
                                          {"client_id", client},
                                          {"item_id", item},
                                          {"level_cd", level},
                                          {"room_id", level - 1}}));
}

// ---- The first time

void DailyRewardManager::startTutorial() {
  _tutorialStep = 0;
  tutorialNext();
}

void DailyRewardManager::tutorialNext() {
  _tutorialShown = true;
  if (++_tutorialStep > TUTORIAL_STEPS) _tutorialStep = TUTORIAL_END;
  _services.bus.dispatchEventWith(NotificationType::DAILY_REWARD_TUTORIAL_NEXT, false,
                                  rt::Value::object({{"step", _tutorialStep}}));
}

std::optional<EventRow> DailyRewardManager::getSocialPanelEventRowData() {
  if (!isOffered()) return {};
  EventRow row{.type = "daily_reward_event",
               .smallBgName = "EventSmall_DailyRewards",
               .titleTextKey = "daily_rewards_title",
               .onClick = [this] { openCalendar(); },
               .closeOnClick = true};
  if (!canCollectDailyReward()) row.getTimeLeft = [this] { return getTimeLeftToNewDaily(); };
  return row;
}

void DailyRewardManager::cheatReset(int collect) {
  _inTutorial = collect < 0;
  resetRewards(std::max(collect, 0));
  if (collect > 0) _lastClaimTime = _services.clock.time() - TimeFormat::MILLI_IN_A_DAY;
  _services.questions.raisePopupFlowFlag(TRIGGER_POPUP);
  store();
}

namespace live {

void dailyReward(Singleton& game) {
  game.features().list(*game.dailyRewardManager());
}

}  // namespace live

}  // namespace match
