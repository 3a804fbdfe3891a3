/*
 * Shows the arrow's picture and swings it without end between its start and `distance`.
 */
#include "features/tutorial/UIArrow.h"

#include <cmath>

#include "runtime/stage/Image.h"
#include "ui/UiKit.h"

namespace match {

UIArrow::UIArrow(const rt::Value& data, Orientation orientation, double distance, double duration) {
  if (data["tweenDistance"]) distance = std::trunc(data["tweenDistance"].number());
  if (data["tweenDuration"]) duration = data["tweenDuration"].number();
  setTouchable(false);
  const auto picture = rt::make<rt::Image>(UiKit::instance().assets.getTexture("tutorial_arrow"));
  addChild(picture);
  // The picture moves within the arrow, so "x" stays the way it points when the arrow is turned,
  // and placing the arrow doesn't disturb the tween.
  UiKit::tweens()
      .tween(*picture, duration)
      .to(orientation == Orientation::PARALLEL ? "x" : "y", distance)
      .ease(rt::Ease::sineInOut)
      .repeat(-1)
      .yoyo();
}

}  // namespace match
