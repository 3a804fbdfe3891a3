#pragma once

#include "ui/popup/BaseGamePopup.h"

namespace match {

// A popup that passes by: it comes, is seen for a moment and goes by itself. What `displayPopUp` is given
// runs when it has gone, however it went.
class BaseSlider : public BaseGamePopup {
 public:
  static constexpr double DISPLAY_TIME = 1.5;

  void displayPopUp(Callback actionCallback = {}, TweenMotion tweenMotion = {}, Overlay overlay = {},
                    bool pause = true) override;
  // It has come in.
  virtual void onDisplay() { countdown(); }

 protected:
  void countdown();
  virtual void onCountDownComplete() { closePopUp(); }
  void centerPopUp() override;
  void onExitCallback() override;
  void onClosed() override;

 private:
  Callback _actionCallback;
};

}  // namespace match
