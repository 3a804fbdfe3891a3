/*
 * Plans reminders on the device when the player leaves, and turns what comes back into inbox
 * messages. On leaving, processNotifications gets a delay for each configured reminder from
 * delayOf and hands it to schedule; coming back cancels them all. Incoming notifications with a
 * reward end in sendRewardToUserMessages. Both directions share _rewards: schedule writes a
 * reminder's count into it, and the count must still match when it comes back. Until init has got
 * past its checks, coming and going plan and cancel nothing.
 */
#include "features/reminders/LocalNotificationsManager.h"

#include <algorithm>

#include "app/MathUtil.h"
#include "app/NotificationType.h"
#include "app/NotificationsManager.h"
#include "app/StringUtil.h"
#include "app/device/PlatformUtil.h"
#include "config/ModelManager.h"
#include "config/TextManager.h"
#include "features/lives/LifeManager.h"
#include "features/profile/User.h"
#include "runtime/core/Failure.h"
#include "runtime/core/Json.h"

namespace match {
namespace {

constexpr double HOUR = 3600000;
// These are dealt out one by one, so at most five reminders without a time of their own are
// planned in one absence.
const std::vector<double> REMINDERS = {4 * HOUR, 12 * HOUR, 20 * HOUR, 24 * HOUR, 72 * HOUR};
constexpr int NEVER = -1;
constexpr int OLDEST_ANDROID = 8;
// What the server may send besides: coins.
constexpr std::string_view REWARD_TYPE_ID = "99";
constexpr int SERVER_COINS = 50;

// Systems hand it over as it was planned, or as text in another field.
rt::Value userInfoOf(const rt::Value& notification) {
  const rt::Value info = notification["userInfo"];
  // In the second case "data" is JSON text, with "userInfo" inside it.
  return info.isNone() ? rt::parseJson(notification["data"].text())["userInfo"] : info;
}

}  // namespace

std::span<const Field<LocalNotificationsManager>> LocalNotificationsManager::fields() {
  using Me = LocalNotificationsManager;
  // _lastMessage is kept so that message ids go on rising after a restart.
  static constexpr Field<Me> all[] = {field<&Me::_disabled>("notifsDisabled"),
                                      field<&Me::_rewards>("rewards"),
                                      field<&Me::_lastMessage>("lastMessage")};
  return all;
}

LocalNotificationsManager::LocalNotificationsManager(const Services& services) : _services(services) {}

void LocalNotificationsManager::onCreated() {
  _disabled = !maySendTo(_services.user);
  makeRules();
  GameQuestions& questions = _services.questions;
  questions.areNotificationsDisabled.answer(*this, [this] { return _disabled; });
  // setDisabled changes the state and tells of it, but doesn't store; its callers here do that.
  questions.setNotificationsDisabled.answer(*this, [this](bool disabled) {
    setDisabled(disabled);
    store();
  });
  questions.forgetReminders.answer(*this, [this](bool isLeaving) { setLeaving(isLeaving); });
  questions.launchSource.answer(*this, [this] { return _source; });
}

bool LocalNotificationsManager::maySendTo(const User& user) {
  return user.isAdult() || !user.hasEnteredAge();
}

void LocalNotificationsManager::listen() {
  if (!isSupported()) return;
  OrvoMobile::addEventListener(NotificationEvent::LOCAL_NOTIFICATION, *this, [this](rt::Event& event) {
    rt::Failure::guard("a reminder", [&] { onLocalNotification(event.data()); });
  });
  OrvoMobile::addEventListener(NotificationEvent::REMOTE_NOTIFICATION, *this, [this](rt::Event& event) {
    rt::Failure::guard("a message of the server", [&] { onRemoteNotification(event.data()); });
  });
}

// Older phones can't keep them.
bool LocalNotificationsManager::isSupported() {
  // atoi gives 0 for a version that doesn't start with a number, so such a phone counts as too
  // old.
  return !PlatformUtil::isAndroid() ||
         std::atoi(DeviceInfo::androidDominateVersion().c_str()) >= OLDEST_ANDROID;
}

void LocalNotificationsManager::init() {
  // _inited stays false here, which also keeps onAppActivate and onAppDeactivate from doing
  // anything.
  if (!isSupported() || !_services.build.MOBILE_BUILD) return;
  OrvoMobile::createDefaultNotificationChannel("Glaze Burst: Velloran", "Velloran Notification");
  _inited = true;
  // Reminders planned in an earlier run may still be waiting on the device.
  OrvoMobile::cancelAllLocalNotifications();
}

void LocalNotificationsManager::onAppActivate() {
  _isAway = false;
  if (_inited) OrvoMobile::cancelAllLocalNotifications();
}

// A window may be closed when the player has left it already.
void LocalNotificationsManager::onAppDeactivate() {
  // exchange sets _isAway and returns what it was, so a second call in the same absence neither
  // plans nor counts reminders again.
  if (_inited && !std::exchange(_isAway, true)) processNotifications();
}

void LocalNotificationsManager::setDisabled(bool disabled) {
  if (std::exchange(_disabled, disabled) != disabled)
    NotificationsManager::instance().dispatchEventWith(NotificationType::NOTIFICATIONS_CHANGED);
}

bool LocalNotificationsManager::disabledToggle() {
  setDisabled(!_disabled);
  store();
  if (!_disabled) askDevice();
  return _disabled;
}

// New Android phones show none without the player's leave.
void LocalNotificationsManager::askDevice() {
  if (PlatformUtil::isAndroid()) {
    OrvoMobile::requestNotificationsPermission({});
  } else {
    OrvoMobile::registerForNotifications();
  }
}

void LocalNotificationsManager::setLeaving(bool isLeaving) {
  // Calling off a leave that was never begun does nothing.
  if (std::exchange(_isLeaving, isLeaving) == isLeaving) return;
  if (isLeaving) {
    OrvoMobile::cancelAllLocalNotifications();
    OrvoMobile::clearBadgeCount();
    OrvoMobile::unregisterRemoteNotifications();
  } else if (OrvoMobile::notificationsPermissionStatus() == NotificationsPermissionStatus::ALLOWED) {
    // Only where permission is still given, so that staying after all doesn't bring up a new
    // question.
    askDevice();
  }
}

// ---- What there is to tell

void LocalNotificationsManager::makeRules() {
  // An empty delay means no reminder. Without these entries delayOf would fall back to the row's
  // schedule_time; a later join with the same type replaces them.
  const auto never = [](const LocalNotificationDef&) { return Delay(); };
  // Until somebody brings them.
  for (const char* type : {"streak_event", "mystery_tower", "season_pass", "daily_reward"}) join(type, never);
  join("reminder", [this](const LocalNotificationDef& reminder) {
    // Developers are in a hurry.
    if (reminder.schedule_time > 0) return Delay(reminder.schedule_time);
    // Once the shuffled delays are used up, the remaining reminders of this kind are left out of
    // this absence.
    if (_generalDelays.empty()) return Delay();
    const double next = _generalDelays.back();
    _generalDelays.pop_back();
    return Delay(next);
  });
  join("life", [this](const LocalNotificationDef& reminder) {
    LifeManager& lives = _services.lives;
    const int wait = lives.timeToFullReSpawn();
    // Nothing to tell when lives are full or no time is left to wait.
    const bool isMissing = lives.numLife() < lives.maxNumLife() && wait > 0;
    // The wait is in seconds, schedule_time in milliseconds on top of it, and a negative one
    // counts as 0: 600 s with -1 give 600000 ms.
    return isMissing ? Delay(std::max(0, reminder.schedule_time) + wait * 1000.0) : Delay();
  });
}

LocalNotificationsManager::Delay LocalNotificationsManager::delayOf(
    const LocalNotificationDef& reminder) const {
  // The first match in key order wins. Of two types where one begins with the other, that is the
  // shorter.
  for (const auto& [type, rule] : _rules)
    if (reminder.type.starts_with(type)) return rule(reminder);
  // For types without a rule, just -1 means never; 0 means at once.
  return reminder.schedule_time == NEVER ? Delay() : Delay(reminder.schedule_time);
}

void LocalNotificationsManager::processNotifications() {
  // Stopping here still uses up the absence, as _isAway is already set: nothing is planned until
  // the player has come back and left again.
  if (_disabled || _isLeaving || _services.questions.isSocialLoginRunning()) return;
  // Players shouldn't learn by heart what comes when.
  _generalDelays = MathUtil::shuffle(REMINDERS, false);
  User& user = _services.user;
  for (const auto& [id, value] :
       ModelManager::instance().data(ModelManager::LOCALNOTIFICATION_DICTIONARY).members()) {
    const auto* reminder = value.instance<LocalNotificationDef>();
    if (!reminder || !reminder->active) continue;
    // A volume of 0 or less sets no limit. With a volume of 3, a reminder whose count is 3 is
    // skipped.
    if (reminder->volume > 0 && user.getNotificationVolume(id) >= reminder->volume) continue;
    const Delay delay = delayOf(*reminder);
    if (!delay) continue;
    schedule(*reminder, *delay);
    // Counted when planned, so a reminder cancelled by an early return counts as well.
    user.incrementNotificationVolume(id);
  }
  user.syncStats();
}

void LocalNotificationsManager::schedule(const LocalNotificationDef& reminder, double delay) const {
  const TextManager texts;
  const bool isAndroid = PlatformUtil::isAndroid();
  // The reward fields are added after info has gone into the notification, so this relies on both
  // being the same object.
  rt::Value info = rt::Value::object({{"eventTypeId", reminder.id}});
  rt::Value notification =
      rt::Value::object({{"fireDate", static_cast<double>(_services.clock.epochMilliseconds()) + delay},
                         {"alertBody", texts.getText(isAndroid ? reminder.text_gp_body : reminder.text)},
                         {"userInfo", info}});
  const bool hasReward = reminder.reward["type"] && reminder.reward["amount"];
  if (hasReward) {
    info.set("rewardType", reminder.reward["type"]);
    info.set("amount", reminder.reward["amount"]);
    // The number of rewards this reminder has brought so far; onLocalNotification compares it to
    // tell a new one from a repeat.
    info.set("occurrence", _rewards[reminder.id].integer());
  }
  if (isAndroid) {
    notification.set("alertTitle", texts.getText(reminder.text_gp_title));
    notification.set("eventTypeId", reminder.id);
    if (hasReward) notification.set("reward", reminder.reward["type"]);
  }
  OrvoMobile::scheduleLocalNotification(notification);
}

// ---- What has come

void LocalNotificationsManager::onLocalNotification(const rt::Value& notification) {
  const rt::Value info = userInfoOf(notification);
  if (!info.isObject() || _isLeaving) return;
  const std::string& id = info["eventTypeId"].text();
  // Set before the reward is checked, so a reminder without one, or a repeated one, still counts
  // as the source.
  if (!id.empty()) _source = id;
  // With _rewards at 2, a reminder carrying 2 pays and raises it to 3. Told of again, it still
  // carries 2 and is dropped.
  const int occurrence = info["occurrence"].integer();
  // Phones may tell of one more than once.
  if (!info["rewardType"] || occurrence != _rewards[id].integer()) return;
  // Raised before the message is made, because sendRewardToUserMessages is what stores it.
  _rewards.set(id, occurrence + 1);
  sendRewardToUserMessages(info["rewardType"].text(), rt::Value::object({{"amount", info["amount"]}}));
}

void LocalNotificationsManager::onRemoteNotification(const rt::Value& notification) {
  // The payload is JSON text, taken from inside the alert if it's there and from the top level
  // otherwise.
  const rt::Value sent = notification["aps"]["alert"]["data"];
  const rt::Value payload = rt::parseJson((sent.isNone() ? notification["data"] : sent).text());
  const auto isReward = [&](const char* key) { return rt::toText(payload[key]) == REWARD_TYPE_ID; };
  // An amount in the payload isn't read; the sum is always SERVER_COINS.
  if (isReward("typeid") || isReward("type"))
    sendRewardToUserMessages("coins", rt::Value::object({{"amount", SERVER_COINS}}));
}

void LocalNotificationsManager::sendRewardToUserMessages(const std::string& giftType, const rt::Value& data,
                                                         std::string id) {
  if (id.empty()) {
    // If the last id was 1000 and the clock now says 400, the next is 1001. An id given by the
    // caller leaves _lastMessage alone.
    _lastMessage = std::max(static_cast<double>(_services.clock.epochMilliseconds()), _lastMessage + 1);
    id = rt::numberText(_lastMessage);
  }
  UserMessageVO message;
  message.id = std::move(id);
  message.sender = "0";
  message.type = "notification";
  message.giftId = "0";
  message.giftType = giftType;
  message.data = data;
  // The amount and the gift type fill the text's places in this order.
  message.body = StringUtil::replace(TextManager().getText("notif_reward_body"), {data["amount"], giftType});
  // Both go to the disk together, or the same reminder could be opened twice.
  store();
  _services.user.addMessage(message);
}

}  // namespace match
