#pragma once

#include "runtime/controls/Button.h"
#include "runtime/text/TextField.h"
#include "ui/popup/BaseBannerSlider.h"

namespace match {

// A little banner over the board with an offer that is gone in ten seconds. The level goes on below it.
// Touched beside its button it goes too, and no other comes in this level: then nobody hears of its end.
class FlashSaleSlider final : public BaseBannerSlider {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void displayPopUp(Callback actionCallback = {}, TweenMotion tweenMotion = {}, Overlay overlay = {},
                    bool pause = true) override;
  void onDisplay() override {}

 protected:
  void init(bool refresh = false) override;
  void centerPopUp() override;
  void onExitCallback() override {}
  void onFirstClose() override {}

 private:
  void countDown();
  void showTime();

  Callback _ended;
  int _left = 10;
  rt::Ref<rt::Button> _saleButton;
  rt::Ref<rt::TextField> _timerText;
};

}  // namespace match
