#pragma once

#include <functional>
#include <string_view>

#include "features/map/BaseMapBadgeButton.h"
#include "runtime/text/TextField.h"
#include "ui/popup/BaseGamePopup.h"
#include "ui/widgets/Countdown.h"

namespace match {

// The badge of something that runs for a time. It counts down to the end, and then asks the column to take it
// away. A tap opens a popup, one at a time.
class EventBadge : public BaseMapBadgeButton {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // Asks the column, wherever it is, to take one away.
  static void remove(std::string_view badgeType);

  void onPressed() override;

 protected:
  // What the column calls it, and the event's type, which tells whether a part of a costume is among the
  // prizes.
  explicit EventBadge(std::string_view badgeType, std::string_view eventType = {});
  void countDown(rt::TextField& text, std::function<double()> secondsLeft,
                 Countdown::Format format = nullptr);
  void askToBeRemoved() const { remove(_badgeType); }
  // None when there is nothing to show.
  virtual rt::Ref<BaseGamePopup> makePopup() = 0;

 private:
  const std::string_view _badgeType;
  rt::Weak<BaseGamePopup> _popup;
};

}  // namespace match
