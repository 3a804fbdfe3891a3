#pragma once

#include <functional>
#include <optional>
#include <string>

namespace match {

// One line of the panel's events tab.
struct EventRow {
  // Rows whose reward waits come first, then new ones.
  enum class Status { UNCLAIMED, NEW_EVENT, IN_PROGRESS };

  std::string type;
  std::string smallBgName;   // the picture behind it
  std::string iconName;      // a small picture on its corner, such as what is collected now; may be empty
  std::string titleTextKey;  // a text that no key has is shown as it is
  Status status = Status::IN_PROGRESS;
  std::function<void()> onClick;        // before the panel closes
  std::function<void()> closeCallback;  // once it has closed
  bool closeOnClick = false;
  std::function<double()> getTimeLeft;  // in seconds; absent for a row without a countdown
  std::function<void()> onTimeout;
};

// What runs for a time and wants to be noticed: events, offers, daily gifts. `Singleton::liveFeatures` lists
// those that exist, and whoever shows them all walks that list.
class LiveFeature {
 public:
  virtual ~LiveFeature() = default;
  // Absent while there is nothing to show.
  virtual std::optional<EventRow> getSocialPanelEventRowData() { return {}; }
};

}  // namespace match
