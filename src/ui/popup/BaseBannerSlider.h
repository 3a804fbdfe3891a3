#pragma once

#include "ui/popup/BaseSlider.h"

namespace match {

// A banner as wide as the stage that slides in from a side. Then its mascot or its main picture follows, and
// a balloon that it may have flies on. A touch sends it away.
//
// The first child holds the content, with a "…_main…" if there is one. A mascot (its name contains "pemble")
// and the "hotAirBalloon" lie beside it.
class BaseBannerSlider : public BaseSlider {
 public:
  static constexpr double TWEEN_DURATION_SECONDS = 0.75;

  // The content as one piece.
  static Steps TweenInFromLeft(BaseGamePopup& popup, double useScale = 1);
  static Steps TweenInFromRightFit(BaseGamePopup& popup, double useScale = 1);
  // Every child for itself, the mascot last.
  static Steps TweenInFromLeftThenPemble(BaseGamePopup& popup, double useScale = 1);
  static Steps TweenInFromRightThenPemble(BaseGamePopup& popup, double useScale = 1);

  void closePopUp(Callback actionCallback = {}, TweenMotion tweenMotion = {},
                  Callback closedCallback = {}) override;

 protected:
  void initListeners() override;
  void onTouched(rt::Event& event);
  void onOverlay(rt::Event&) override {}
  void openSound() override {}
  // Once in the banner's life. The level begins to sound.
  virtual void onFirstClose();

 private:
  bool _musicStarted = false;
};

}  // namespace match
