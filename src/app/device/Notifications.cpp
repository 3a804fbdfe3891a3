/*
 * Converts notification channels and custom layouts between C++ values and the records or JSON
 * text that describe them. A channel is built from a record and written out as JSON. The
 * parameters of a layout gather in two lists, collapsed and expanded, which go into a notification
 * together under one key.
 */
#include "app/device/Notifications.h"

#include <stdexcept>

#include "runtime/core/Json.h"

namespace match {

NotificationChannel NotificationChannel::createWithObject(const rt::Value& record) {
  if (!record["channelId"] || !record["channelName"])
    throw std::invalid_argument("There are missing values during NotificationChannel creation with object");
  return {record["channelId"].text(), record["channelName"].text(), record["channelDescription"].text(),
          record["groupId"].text(), record["groupName"].text()};
}

std::string NotificationChannel::toJson() const {
  rt::Value record = rt::Value::object({{"channelId", id}, {"channelName", name}});
  // An empty optional field leaves its key out altogether, while id and name are written in any
  // case.
  const auto add = [&record](const char* key, const std::string& value) {
    if (!value.empty()) record.set(key, value);
  };
  add("channelDescription", description);
  add("channelGroupId", groupId);
  add("channelGroupName", groupName);
  return rt::writeJson(record);
}

rt::Value CustomParam::toObject() const {
  rt::Value record = rt::Value::object({{"type", type}, {"id", id}, {"value", value}});
  if (!color.empty()) record.set("color", color);
  return record;
}

void CustomizationParams::replace(List& list, const CustomParam& by) {
  // Matches by type alone and changes only the value, so id and color stay as they were. Two texts
  // in a list would both be overwritten, which is why just layouts and backgrounds, one of a kind,
  // come through here.
  bool isReplaced = false;
  for (CustomParam& param : list) {
    if (param.type != by.type) continue;
    param.replaceValue(by.value);
    isReplaced = true;
  }
  if (!isReplaced) list.push_back(by);
}

rt::Value CustomizationParams::toObjects(const List& list) {
  rt::Value objects = rt::Value::list();
  for (const CustomParam& param : list) objects.push(param.toObject());
  return objects;
}

void CustomizationParams::attachToNotification(rt::Value& notification) const {
  // The two lists are stored as one JSON text, not as a nested record, and both keys are there
  // even when a list is empty.
  notification.set("customizationParams",
                   rt::writeJson(rt::Value::object(
                       {{"collapsed", toObjects(_collapsed)}, {"expanded", toObjects(_expanded)}})));
}

}  // namespace match
