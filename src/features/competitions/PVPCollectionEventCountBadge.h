#pragma once

#include "runtime/motion/Tweens.h"
#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"

namespace match {

// How many pieces a level has brought for the competition. It slides in from the right edge with each of
// them, and out again soon after the last.
class PVPCollectionEventCountBadge final : public BaseUiElement {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // Where it stands now it is seen; hidden, it lies as far to the right as it is wide.
  void lockPosition();
  void updateCount(int count);
  void showBadge(bool force = false);
  void hideBadge(bool force = false);

 protected:
  void onCreated() override;

 private:
  rt::Tween slide(double x, double seconds, std::function<void()> ended = {});

  double _shown = 0, _hidden = 0;
  rt::Tween _showing, _hiding, _waiting;
  rt::Ref<rt::TextField> _countText;
};

}  // namespace match
