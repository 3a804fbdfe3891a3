#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "runtime/core/Object.h"

namespace rt {
class Value;
}

namespace match {

class BadgeLayoutGroup;
class BaseUiElement;
class MapScreen;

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

// Something that is gone if the player leaves the level now. It gets a tile.
struct LosableItem {
  std::string eventType;               // which of the pictures in LosableItemLayout
  std::string text;                    // the amount on it; may be empty
  std::string extraIcon;               // may be empty
  std::vector<std::string> loot = {};  // pictures of all that would have come with it
};

// The last question before the player leaves a level in which one thing above all would be lost.
struct LastChance {
  std::string picture;   // of what is lost, or of who is sorry
  std::string itemName;  // lies crossed out beside it; may be empty
  std::string bodyKey;
  std::string buttonKey = "last_chance_go_back";
  bool isHard = false;  // looks like a hard level
  // How far the player has come with it, made anew each time; may be empty.
  std::function<rt::Ref<BaseUiElement>()> makeProgress = {};
};

// What runs for a time and wants to be noticed. `LiveFeatures` lists those that exist; map, panel and popups
// walk that list and know none of them by name. Every answer here is that of a feature that has nothing to
// say.
class LiveFeature {
 public:
  virtual ~LiveFeature() = default;

  // All that was saved is known, and play begins.
  virtual void init() {}
  // A map is being built, or stands: what has begun is taken up, what is over is let go.
  virtual void updateManager() {}
  // Its introduction, or how it has ended, if the player hasn't seen that yet; false when there is nothing.
  // `closed` follows when the popup has gone.
  virtual bool showPopup(std::function<void()> /*closed*/) { return false; }
  // Its turn to come up by itself, by a row of "popupFlowConfig" that names its KEY as the class. False when
  // nothing is due.
  virtual bool popupFlowShow(const rt::Value& /*row*/) { return showPopup({}); }
  // A map has come, and its column of badges is still empty.
  virtual void addBadge(BadgeLayoutGroup& /*column*/) {}
  // The map stands, and nothing else has come yet: what the last level has brought may fly to its badge.
  virtual void onMapShown(MapScreen& /*map*/) {}
  // Absent while there is nothing to show.
  virtual std::optional<EventRow> getSocialPanelEventRowData() { return {}; }
  // What the player has won in the level in play, and would lose by leaving it.
  virtual std::vector<LosableItem> atStake() { return {}; }
  // Absent where leaving needs no second question. `moved` says whether a move was made.
  virtual std::optional<LastChance> lastChance(bool /*moved*/) { return {}; }
  // The level in play ends for good now, and something with it: shows that, and `leave` follows then. False
  // when there is nothing to be seen.
  virtual bool showLoss(const std::function<void()>& /*leave*/) { return false; }
  // A prize waits to be claimed between two levels.
  virtual bool hasReward() { return false; }
  // What the last win has moved, to be shown below the popup that tells of the win; none when it hasn't.
  virtual rt::Ref<BaseUiElement> summary();
};

}  // namespace match
