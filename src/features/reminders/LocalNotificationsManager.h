#pragma once

#include <functional>
#include <map>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "app/AbstractPersistableObject.h"
#include "config/BuildConfig.h"
#include "config/ConfigDefs.h"
#include "features/GameQuestions.h"
#include "runtime/core/Clock.h"

namespace match {

class LifeManager;
class User;

// Brings players back. When they leave, the device is given a reminder for each row of
// "localNotificationConfig" that has something to tell; while they play there is none. What a reminder has
// promised waits in the inbox.
//
// That reminders have been turned on or off is told on the NotificationsManager.
class LocalNotificationsManager final : public AbstractPersistableObject<LocalNotificationsManager> {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.notifications.NotificationsManager";

  struct Services {
    const rt::Clock& clock;
    GameQuestions& questions;
    User& user;
    LifeManager& lives;
    const BuildConfig& build;
  };
  explicit LocalNotificationsManager(const Services& services);

  // When there will be something to tell, in milliseconds from now; none when there won't be.
  using Delay = std::optional<double>;
  using Rule = std::function<Delay(const LocalNotificationDef& reminder)>;
  // Reminders whose type begins so come by the rule of whoever keeps what they speak of.
  void join(std::string_view type, Rule rule) { _rules.insert_or_assign(std::string(type), std::move(rule)); }

  // Hears of notifications from here on, also of those that have opened the game. For one that knows again
  // what it has had.
  void listen();
  // The game begins, comes to the front, and leaves it or ends.
  void init();
  void onAppActivate();
  void onAppDeactivate();

  // The player doesn't want any, or is a child.
  bool disabled() const { return _disabled; }
  void setDisabled(bool disabled);
  // For the settings; what it is now. Who turns them on may have to allow them on the device too.
  bool disabledToggle();
  // The id of the reminder that came last in this run.
  const std::string& source() const { return _source; }

  // The inbox has it, and so has the disk. What is sent again under the same id counts once.
  void sendRewardToUserMessages(const std::string& giftType, const rt::Value& data, std::string id = {});
  // Children get no reminders. Who has told no age yet isn't taken for one.
  static bool maySendTo(const User& user);
  // The player lets the game remind them; the device asks them, if nobody has yet.
  static void askDevice();
  // Somebody leaves for good, or has called it off. Meanwhile nothing is planned.
  void setLeaving(bool isLeaving);

  static std::span<const Field<LocalNotificationsManager>> fields();

 protected:
  void onCreated() override;

 private:
  static bool isSupported();
  void makeRules();
  void processNotifications();
  Delay delayOf(const LocalNotificationDef& reminder) const;
  void schedule(const LocalNotificationDef& reminder, double delay) const;
  void onLocalNotification(const rt::Value& notification);
  void onRemoteNotification(const rt::Value& notification);

  Services _services;
  std::map<std::string, Rule, std::less<>> _rules;
  bool _inited = false, _isAway = false, _isLeaving = false;
  bool _disabled = false;
  // Of this absence, for those that have no moment of their own.
  std::vector<double> _generalDelays;
  // How often each reminder has brought what it promises. The next one carries that number.
  rt::Value _rewards = rt::Value::object();
  // The last message's id, a time that never comes again, whatever the player does to the clock.
  double _lastMessage = 0;
  std::string _source;
};

}  // namespace match
