#pragma once

#include "features/events/views/EventPopup.h"
#include "runtime/controls/ScrollContainer.h"
#include "runtime/text/TextField.h"

namespace match {

// How everybody stands: a picture with the time that is left, and a list that takes the room that the stage
// has, or less when it's short.
class PVPRankingPopup : public EventPopup {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  PVPRankingPopup() : EventPopup("event_competition", {}) {}
  void fit(rt::ScrollContainer& list, double contentHeight) const;

  rt::Ref<rt::DisplayObject> _panel;
  rt::Ref<rt::TextField> _timerText;
};

}  // namespace match
