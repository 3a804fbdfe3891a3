#pragma once

#include "features/events/LiveFeature.h"
#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"

namespace match {

class SocialPanelEventsTab;

// Something that runs for a time: its picture, its name, and how long it still runs. When that is over, the
// whole tab looks anew.
class SocialPanelEventRow : public BaseUiElement {
 public:
  SocialPanelEventRow(EventRow row, SocialPanelEventsTab& parent);
  ~SocialPanelEventRow() override;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // "2:05:09", from three days on "3 d".
  static std::string timeText(double seconds);

 protected:
  void onCreated() override;

 private:
  void onTap();
  void onTick();

  const EventRow _row;
  const rt::Weak<SocialPanelEventsTab> _parent;
  rt::TextField* _timerTime = nullptr;
};

}  // namespace match
