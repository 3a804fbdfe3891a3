#pragma once

#include <vector>

#include "features/map/BaseMapBadgeButton.h"
#include "runtime/controls/Control.h"
#include "runtime/motion/Tweens.h"

namespace match {

// One place for several badges, which come into view one after the other.
class BadgeCycle : public rt::Control {
 public:
  using Badges = std::vector<rt::Ref<BaseMapBadgeButton>>;

  BadgeCycle() { addChild(_stack); }

  // They take turns in this order. The first one is in view.
  void setBadges(Badges badges);
  void start(double secondsEach);
  void stop() { _turns.kill(); }
  // Brings one of them into view at once, with the motion of a turn.
  void showFirst(const BaseMapBadgeButton& badge);
  // To the side and back, without the place itself.
  void slideOut(double x, std::function<void()> then);
  void slideIn(double x);

 protected:
  void onValidate() override;
  bool isSolid() const override { return false; }

 private:
  void turn();
  void settle();

  const rt::Ref<rt::Container> _stack = rt::make<rt::Container>();
  Badges _badges;
  rt::Tween _turns;
};

}  // namespace match
