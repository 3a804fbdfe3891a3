/*
 * Plays a phone's notification service with books that are kept on the disk. Requests come in by
 * name through call: questions are answered from _books at once, while orders change _books and
 * then share the one write at the end. The constructor reads the file back, so plans outlast a run
 * of the game. Notifications wait in the books until the game cancels all of them; giveDue then
 * hands over the due ones through callGame and empties the plan.
 */
#include "app/device/TestNotificationService.h"

#include <algorithm>
#include <memory>

#include "app/device/Notifications.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"

namespace match {
namespace {

constexpr std::string_view REMINDERS_FILE = "notifications.json";

// Builds a new list and leaves the given one as it is, so a caller has to set the result back for
// it to count.
rt::Value without(const rt::Value& list, const std::function<bool(const rt::Value&)>& goes) {
  rt::Value left = rt::Value::list();
  for (const rt::Value& item : list.items())
    if (!goes(item)) left.push(item);
  return left;
}

}  // namespace

void TestNotificationService::install(rt::NativeModules& modules, rt::AppFolder& folder,
                                      const rt::Clock& clock) {
  modules.add("com.orvo.mobile", "com.orvo.mobile.Notifications",
              [&folder, &clock] { return std::make_unique<TestNotificationService>(folder, clock); });
}

TestNotificationService::TestNotificationService(rt::AppFolder& folder, const rt::Clock& clock)
    : _folder(folder), _clock(clock) {
  const rt::Value kept = folder.exists(REMINDERS_FILE) ? folder.readJson(REMINDERS_FILE) : rt::Value();
  if (kept.isObject()) _books = kept;
  // A missing list becomes an empty one here, so that there is something to push to later. Entries
  // that are no objects go, since the code below looks up fields in them.
  for (const char* list : {"planned", "channels"})
    _books.set(list, without(_books[list], [](const rt::Value& item) { return !item.isObject(); }));
}

void TestNotificationService::write() {
  rt::FileError error;
  if (!_folder.write(REMINDERS_FILE, rt::writeJson(_books), &error)) rt::logError(error.text);
}

rt::Value TestNotificationService::call(std::string_view function, const rt::Value::List& arguments) {
  const rt::Value first = arguments.empty() ? rt::Value() : arguments.front();
  // A copy, so that the game can change what it gets without changing the books.
  if (function == "scheduledLocalNotifications") return _books["planned"].clone();
  if (function == "applicationIconBadgeNumber") return _books["badge"];
  if (function == "getNotificationChannels") return rt::writeJson(_books["channels"]);
  if (function == "notificationsAllowed") return _books["allowed"];

  if (function == "scheduleLocalNotification") {
    plan(first.clone());
  } else if (function == "presentLocalNotificationNow") {
    rt::Value notification = first.clone();
    // Due from now on: the next cancelAllLocalNotifications hands it over.
    notification.set("fireDate", _clock.epochMilliseconds());
    plan(notification);
  } else if (function == "setScheduledLocalNotifications") {
    _books.set("planned", first.isList() ? first.clone() : rt::Value::list());
  } else if (function == "cancelLocalNotification") {
    _books.set("planned", without(_books["planned"], [&](const rt::Value& item) { return item == first; }));
  } else if (function == "cancelAllLocalNotifications") {
    giveDue();
  } else if (function == "setApplicationIconBadgeNumber" || function == "clearBadgeCount") {
    _books.set("badge", first.integer());
  } else if (function == "createDefaultNotificationChannel") {
    addChannel(rt::Value::object(
        {{"channelId", "default"}, {"channelName", first}, {"channelDescription", arguments.at(1)}}));
  } else if (function == "createNotificationChannel") {
    addChannel(rt::parseJson(first.text()));
  } else if (function == "deleteNotificationChannel") {
    removeChannel(first.text());
  } else if (function == "registerForNotifications" || function == "requestNotificationsPermission") {
    allow();
  } else {
    return {};
  }
  write();
  return {};
}

void TestNotificationService::plan(rt::Value notification) {
  // Nothing is set back, so this counts on the copy sharing its items with _books.
  rt::Value planned = _books["planned"];
  planned.push(std::move(notification));
}

// They leave the books once the game has them: better twice than never.
void TestNotificationService::giveDue() {
  const double now = static_cast<double>(_clock.epochMilliseconds());
  // Leaves out what is still to come; a time equal to now is due. With now at 1000 and dates of
  // 900, 1200 and 700, the game gets 700 and then 900, and 900 carries "openApp". The one of 1200
  // is dropped with the plan below and doesn't reach the game.
  rt::Value::List due = without(_books["planned"], [&](const rt::Value& item) {
                          return item["fireDate"].number() > now;
                        }).items();
  std::stable_sort(due.begin(), due.end(), [](const rt::Value& one, const rt::Value& other) {
    return one["fireDate"].number() < other["fireDate"].number();
  });
  for (rt::Value& notification : due) {
    if (&notification == &due.back()) notification.set("openApp", true);
    callGame("onNotification", {NotificationEvent::LOCAL_NOTIFICATION, notification.clone()});
  }
  _books.set("planned", rt::Value::list());
}

void TestNotificationService::allow() {
  _books.set("allowed", true);
  // This becomes JSON text inside JSON text, so the receiver has to parse "Data" once more.
  const std::string answer =
      rt::writeJson(rt::Value::object({{"status", NotificationsPermissionStatus::ALLOWED}}));
  callGame("onEventReceived",
           {rt::writeJson(rt::Value::object({{"Event", "PERMISSION_REQ_FINALIZED"}, {"Data", answer}}))});
}

void TestNotificationService::addChannel(const rt::Value& channel) {
  // Removing puts a new list into _books, so the list to push to has to be fetched afterwards.
  // This also keeps an id from being there twice.
  removeChannel(channel["channelId"].text());
  rt::Value channels = _books["channels"];
  channels.push(channel);
}

void TestNotificationService::removeChannel(std::string_view id) {
  _books.set("channels", without(_books["channels"], [&](const rt::Value& channel) {
               return channel["channelId"].text() == id;
             }));
}

}  // namespace match
