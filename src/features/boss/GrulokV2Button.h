#pragma once

#include "features/events/views/EventBadge.h"
#include "features/events/views/FlightPopup.h"

namespace match {

class GrulokV2Context;

// The boss's badge: the group's stars or his hearts, and the time that is left. On his own map it leads back.
class GrulokV2Button final : public EventBadge, public FlightTarget {
 public:
  GrulokV2Button();
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  void onPressed() override;

  rt::Point landingPlace() const override;
  void land(double part) override;
  // Nothing is on its way any more.
  void updateProgressAfterAnimation();

 protected:
  void onCreated() override;
  rt::Ref<BaseGamePopup> makePopup() override { return nullptr; }

 private:
  void setPhaseBadge();
  void showCount(int count, int goal);
  void tick();

  GrulokV2Context& _boss;
  // Stars that the player hasn't seen arrive.
  int _flying;
  rt::Ref<rt::DisplayObject> _buttonGlow, _phase1, _phase2, _way, _exit;
  rt::Ref<rt::Container> _collectionObject;
  rt::Ref<rt::TextField> _text, _timerTxt;
};

}  // namespace match
