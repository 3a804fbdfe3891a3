#pragma once

#include "features/events/views/EventPopup.h"

namespace match {

// The medal, how long it is still there, and the way into a level with it. The first time somebody explains
// it; "?" has that said again.
class MOELPopup final : public EventPopup {
 public:
  MOELPopup() : EventPopup("event_medal", {}) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // With the explanation, if it's due.
  void displayPopUp(Callback actionCallback = {}, TweenMotion tweenMotion = {}, Overlay overlay = {},
                    bool pause = true) override;

 protected:
  void init(bool refresh = false) override;

 private:
  void update();
  void onUse();
  void explain() const;

  rt::Ref<rt::Button> _greenButton, _tutorialButton;
  rt::Ref<rt::TextField> _timerText, _bodyText;
};

}  // namespace match
