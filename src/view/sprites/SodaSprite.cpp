#include "view/sprites/SodaSprite.h"

#include <algorithm>
#include <cmath>

namespace match {
namespace {

// The belly of the bottle, which the liquid fills.
constexpr rt::Rect BELLY = {15, 24, 38, 36};

}  // namespace

void SodaSprite::build() {
  _bottle = rt::make<rt::Container>();
  _bottle->setPivot(HALF, HALF);
  _bottle->setPosition(HALF, HALF);
  // Drawn upright.
  const Direction way = direction(model()->data().text());
  _bottle->setRotation(std::atan2(stepX(way), stepY(way)));
  _fill = rt::make<rt::Container>();
  _fill->setPosition(BELLY.x, BELLY.y);
  _fill->setClip({0, BELLY.height, BELLY.width, BELLY.height});
  for (const char* part : {"soda_bottle", "soda_fill", "soda_glass", "soda_hat"}) {
    const std::string_view name = part;
    const bool isFill = name == "soda_fill", isHat = name == "soda_hat";
    const rt::Ref<rt::Image> image =
        isFill ? createImage(name, BELLY.width, BELLY.height) : createImage(name);
    if (!image) continue;
    image->setName(std::string(name));
    if ((isFill || isHat) && isMatchColor(model()->color()))
      image->setColor(name2LayoutColor(model()->color()));
    if (isFill) _fill->addChild(image);
    _bottle->addChild(isFill ? rt::Ref<rt::DisplayObject>(_fill) : rt::Ref<rt::DisplayObject>(image));
  }
  show(_bottle);
}

void SodaSprite::setSprite() {
  if (!_bottle) build();
  const int hits = model()->explodeCount, goal = model()->explodeNum;
  if (hits == _shownHits) return;
  _shownHits = hits;
  const double level = std::clamp((hits - 1.0) / std::max(goal - 1, 1), 0.0, 1.0);
  _services.engine.pausable.tween(*_fill, 0.3).to("clipY", BELLY.height * (1 - level));
  shake(hits >= goal);
}

void SodaSprite::shake(bool forEver) {
  constexpr double TILT = 0.0873;
  const double step = forEver ? 0.035 : 0.025, home = _bottle->rotation();
  _services.engine.plain.killTweensOf(*_bottle);
  const rt::Ref<rt::Timeline> timeline = _services.engine.plain.timeline(*_bottle);
  for (double angle : {home + TILT, home - TILT, home})
    timeline->tween(*_bottle, step).to("rotation", angle).ease(rt::Ease::linear);
  timeline->repeat(forEver ? -1 : 5).play();
}

}  // namespace match
