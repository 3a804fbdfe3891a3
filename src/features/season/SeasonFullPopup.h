#pragma once

#include "features/season/SeasonPopup.h"

namespace match {

// One that fills the stage: an evening above a counter, and the ground below it.
class SeasonFullPopup : public SeasonPopup {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void closePopUp(Callback actionCallback = {}, TweenMotion tweenMotion = {},
                  Callback closedCallback = {}) override;

 protected:
  SeasonFullPopup();
  // The stage is so wide, and reaches so far beyond the layout.
  void spread(double width, double above, double below) const;

 private:
  rt::Ref<rt::Image> _evening, _counter;
  rt::Ref<rt::DisplayObject> _ground;
};

}  // namespace match
