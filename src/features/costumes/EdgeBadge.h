#pragma once

#include "ui/BaseUiElement.h"

namespace match {

// Something at the right edge of the screen that slides in when it has news, and out again by itself.
class EdgeBadge : public BaseUiElement {
 public:
  // Where it stands now it is seen; hidden, it lies as far to the right as it is wide.
  void lockPosition();
  void showBadge();

 protected:
  // It has slid out.
  virtual void onHidden() {}

 private:
  double _shown = 0, _hidden = 0;
};

}  // namespace match
