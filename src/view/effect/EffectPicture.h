#pragma once

#include <string_view>
#include <vector>

#include "view/ViewServices.h"

namespace match {

// A picture that is seen over the board for a moment: how it begins, and rows of motions that run side by
// side. It goes when its last row is over.
struct EffectPicture {
  // Angles are radians from where it begins, scales shares of the picture's size.
  struct Goal {
    std::string_view property;
    double value;
  };
  struct Step {
    double delay, seconds;
    std::vector<Goal> goals;
    rt::Ease ease = rt::Ease::quadOut;
  };
  // What differs from one showing to the next: factors for all scales and times, and more.
  struct Manner {
    double scale = 1, time = 1;
    // Of its height alone.
    double length = 1;
    double rotation = 0;
    uint32_t color = 0xFFFFFF;
  };

  std::string_view texture;
  double scale = 1, scaleY = scale, alpha = 1;
  // Where its place lies within it, as a share of its height.
  double pivot = 0.5;
  std::vector<Step> steps;

  // None when there is no such picture. Another texture of the same make may take the place of its own.
  rt::Ref<rt::DisplayObject> show(ViewServices& services, rt::Point place, const Manner& manner,
                                  std::string_view otherTexture = {}) const;
  rt::Ref<rt::DisplayObject> show(ViewServices& services, rt::Point place) const {
    return show(services, place, Manner());
  }
  // Puts anything over the board, and moves it like the picture.
  void play(ViewServices& services, const rt::Ref<rt::DisplayObject>& shown, rt::Point place,
            const Manner& manner) const;
};

}  // namespace match
