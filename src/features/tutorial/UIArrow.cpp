#include "features/tutorial/UIArrow.h"

#include <cmath>

#include "runtime/motion/Timeline.h"
#include "ui/UiKit.h"

namespace match {
namespace {

// Where the picture has the finger's tip, and where that points.
constexpr rt::Point TIP{10, 8}, DIRECTION{-0.64, -0.77};

}  // namespace

UIArrow::UIArrow(const rt::Value& data, Orientation orientation, double distance, double duration)
    : _hand(rt::make<rt::Image>(UiKit::instance().assets.getTexture("tutorial_arrow"))), _duration(duration) {
  if (data["tweenDistance"]) distance = std::trunc(data["tweenDistance"].number());
  if (data["tweenDuration"]) _duration = data["tweenDuration"].number();
  setTouchable(false);
  _hand->setPivot(TIP.x, TIP.y);
  addChild(_hand);
  const rt::Point way =
      orientation == Orientation::PARALLEL ? DIRECTION * -1 : rt::Point{-DIRECTION.y, DIRECTION.x};
  swing(way * distance);
}

void UIArrow::swing(rt::Point by) {
  UiKit::tweens()
      .tween(*_hand, _duration)
      .to("x", by.x)
      .to("y", by.y)
      .ease(rt::Ease::sineInOut)
      .repeat(-1)
      .yoyo();
}

void UIArrow::drag(rt::Point by) {
  constexpr double TOUCH = 0.2, WAY = 0.65, PAUSE = 0.35, PRESSED = 0.88;
  UiKit::tweens().killTweensOf(*_hand);
  _hand->setPosition(0, 0);
  _hand->setAlpha(0);
  _hand->setScale(1.1);
  const rt::Ref<rt::Timeline> way = UiKit::tweens().timeline(*_hand);
  way->tween(*_hand, TOUCH).to("alpha", 1).to("scale", PRESSED).ease(rt::Ease::quadOut);
  way->tween(*_hand, WAY).to("x", by.x).to("y", by.y).ease(rt::Ease::sineInOut);
  way->tween(*_hand, TOUCH).to("alpha", 0).to("scale", 1.1).ease(rt::Ease::quadIn);
  way->wait(PAUSE);
  way->repeat(-1).play();
}

}  // namespace match
