#include "features/map/Chicken.h"

#include <cmath>

#include "animation/AnimationToolkit.h"
#include "app/display/DisplayUtils.h"
#include "ui/UiKit.h"

namespace match {
namespace {

constexpr double CHICKEN = 51, WAY = 20, LEAN = 0.1745;

double between(double low, double high) {
  return AnimationToolkit::chance().between(low, high);
}

}  // namespace

Chicken::Chicken() : rt::Image(UiKit::instance().assets.getTexture("chicken")) {
  setTouchable(false);
  if (width() > 0) setScale(CHICKEN / width());
  // It leans and turns on its feet.
  const rt::Rect box = bounds(this);
  DisplayUtils::movePivot(*this, box.centre().x, box.bottom());
  on<&Chicken::animate>("addedToStage", *this);
}

void Chicken::animate() {
  if (std::exchange(_isAnimating, true)) return;
  _start = {x(), y()};
  setRotation(0);
  sway(LEAN);
  pace(1);
}

void Chicken::stop() {
  if (!std::exchange(_isAnimating, false)) return;
  UiKit::tweens().killTweensOf(*this);
  setPosition(_start.x, _start.y);
  setRotation(0);
}

void Chicken::sway(double angle) {
  UiKit::tweens()
      .tween(*this, between(0.1, 0.4))
      .to("rotation", angle)
      .ease(rt::Ease::sineInOut)
      .then([this, angle] { sway(LEAN - angle); });
}

void Chicken::pace(int direction) {
  setScaleX(direction * std::abs(scaleX()));
  UiKit::tweens()
      .tween(*this, between(2, 3))
      .to("x", direction > 0 ? _start.x + WAY : _start.x)
      .ease(rt::Ease::sineInOut)
      .then([this, direction] { pace(-direction); });
}

}  // namespace match
