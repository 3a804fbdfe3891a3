#pragma once

#include "ui/popup/BaseGamePopup.h"

namespace match {

// Everything is won that there is: a friendly end, once in each run of the game.
class EndOfContentPopUp : public BaseGamePopup {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  // Comes back to the map with whoever has won the last level.
  static bool popupFlowShow();

  // Leads nowhere, whoever closes it.
  void closePopUp(Callback actionCallback = {}, TweenMotion tweenMotion = {},
                  Callback closedCallback = {}) override;

 protected:
  void init(bool refresh = false) override;
};

}  // namespace match
