#pragma once

#include "runtime/controls/PopupLayer.h"

namespace match {

class BaseGamePopup;

// The layer on which all popups of the game lie.
class VSPopUpManager : public rt::PopupLayer {
 public:
  using PopupLayer::PopupLayer;

  // The topmost one that the back key means, banners aside; none when there is none.
  static BaseGamePopup* getCurrentPopUp();
  // Whether one is open that mustn't be interrupted; see BaseGamePopup::withPriority.
  static bool isShowingPriorityPopup();
};

}  // namespace match
