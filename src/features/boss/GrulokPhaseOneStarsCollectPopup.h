#pragma once

#include "features/boss/GrulokV2Context.h"
#include "features/events/views/FlightPopup.h"

namespace match {

class GrulokV2Button;

// The stars of the last level fly to the boss's badge, where the group's are counted.
class GrulokPhaseOneStarsCollectPopup final : public FlightPopup {
 public:
  GrulokPhaseOneStarsCollectPopup(int count, rt::Point start, GrulokV2Button* badge);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  double interval() const override { return 0.6; }
  void onLanded() override;
  void onDispose() override;

 private:
  void endFlight();

  const rt::Weak<GrulokV2Context> _boss{GrulokV2Context::current()};
  const rt::Weak<GrulokV2Button> _badge;
};

}  // namespace match
