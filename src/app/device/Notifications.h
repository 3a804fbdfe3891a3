#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Value.h"

namespace match {

// Events of OrvoMobile: a notification has come, or was tapped. The data are its record.
struct NotificationEvent {
  static constexpr std::string_view LOCAL_NOTIFICATION = "LOCAL_NOTIFICATION",
                                    REMOTE_NOTIFICATION = "REMOTE_NOTIFICATION",
                                    CONNECTIVITY_CHANGED = "CONNECTIVITY_CHANGED";
};

// And what the player has said to them.
struct RegisterNotificationsEvent {
  static constexpr std::string_view ON_SUCCESS = "ON_SUCCESS", ON_DENIED = "ON_DENIED",
                                    ON_FAILED = "ON_FAILED";
};

// Blocked is who can't be asked any more, but by the device's settings.
struct NotificationsPermissionStatus {
  static constexpr int NOT_DETERMINED = 0, DENIED = 1, ALLOWED = 2, BLOCKED_FOR_APP = 3;
};

// A kind of notifications that players can turn off by itself in the settings of some phones.
struct NotificationChannel {
  std::string id, name, description, groupId, groupName;

  // As the phone tells of it. Throws a std::invalid_argument for one without id or name.
  static NotificationChannel createWithObject(const rt::Value& record);
  std::string toJson() const;
};

// One thing in the picture of a notification.
struct CustomParam {
  static constexpr int TYPE_LAYOUT = 0, TYPE_BACKGROUND = 1, TYPE_TEXT = 2, TYPE_IMAGE = 3;

  int type = TYPE_LAYOUT;
  std::string id, value;
  // Of a text, if it has one of its own.
  std::string color = {};

  bool isLayout() const { return type == TYPE_LAYOUT; }
  bool isBackground() const { return type == TYPE_BACKGROUND; }
  void replaceValue(std::string_view by) { value = by; }
  rt::Value toObject() const;
};
struct CustomParamLayout : CustomParam {
  explicit CustomParamLayout(std::string name) : CustomParam{TYPE_LAYOUT, "layout", std::move(name)} {}
};
struct CustomParamBackground : CustomParam {
  explicit CustomParamBackground(std::string link)
      : CustomParam{TYPE_BACKGROUND, "background", std::move(link)} {}
};
struct CustomParamText : CustomParam {
  CustomParamText(std::string id, std::string text, std::string color = {})
      : CustomParam{TYPE_TEXT, std::move(id), std::move(text), std::move(color)} {}
};
struct CustomParamImage : CustomParam {
  CustomParamImage(std::string id, std::string link)
      : CustomParam{TYPE_IMAGE, std::move(id), std::move(link)} {}
};

// What a notification looks like, folded and unfolded, on phones that can show more than a text.
class CustomizationParams {
 public:
  void addCollapsedParam(const CustomParam& param) { _collapsed.push_back(param); }
  void addExpandedParam(const CustomParam& param) { _expanded.push_back(param); }
  void setCollapsedLayout(const std::string& name) { replace(_collapsed, CustomParamLayout(name)); }
  void setExpandedLayout(const std::string& name) { replace(_expanded, CustomParamLayout(name)); }
  void setCollapsedBackground(const std::string& link) { replace(_collapsed, CustomParamBackground(link)); }
  void setExpandedBackground(const std::string& link) { replace(_expanded, CustomParamBackground(link)); }
  void attachToNotification(rt::Value& notification) const;

 private:
  using List = std::vector<CustomParam>;
  // All of that type get the value; without one, it's added.
  static void replace(List& list, const CustomParam& by);
  static rt::Value toObjects(const List& list);

  List _collapsed, _expanded;
};

}  // namespace match
