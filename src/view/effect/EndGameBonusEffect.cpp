/*
 * Flies a star by way of a bend to a piece and lets a ring and sparks burst where it lands. All of
 * it is shown in one container, which prepare() builds at first use and again once it has been
 * disposed, so start() and burst() call it before they add anything. Each flight has its own star
 * and timers on the pausable clock, so flights share just the container and the spark system.
 */
#include "view/effect/EndGameBonusEffect.h"

#include "app/display/DisplayUtils.h"
#include "runtime/stage/Image.h"
#include "view/GameView.h"

namespace match {
namespace {

constexpr double DEPARTURE = 0.1, FLIGHT = 0.5, FADE = 0.1;
// Every star passes at this height, whatever its aim.
constexpr double BEND = 200;

}  // namespace

void EndGameBonusEffect::start(GameSprite* sprite, rt::Point start, std::function<void()> landed) {
  prepare();
  rt::Tweens& tweens = _services.engine.pausable;
  ring(start);
  const auto star = rt::make<rt::Image>(_services.texture("starOutlinePS"));
  DisplayUtils::movePivotToCenter(*star);
  star->setPosition(start.x, start.y);
  _sky->addChild(star);

  // The aim is fixed at departure, so a sprite that moves or goes during the flight doesn't change
  // it. Without a sprite the star goes to the bend and back to its start.
  const rt::Point aim = sprite ? rt::Point{sprite->x(), sprite->y()} : start;
  tweens.tween(*star, FLIGHT)
      .delay(DEPARTURE)
      .through({{(start.x + aim.x) / 2, BEND}, aim})
      .ease(rt::Ease::linear);
  tweens.tween(*star, FLIGHT).delay(DEPARTURE).by("rotation", M_PI).ease(rt::Ease::linear);
  tweens.tween(*star, FADE).delay(DEPARTURE + FLIGHT).to("alpha", 0);
  tweens.after(DEPARTURE + FLIGHT, *this, [this, aim] { burst(aim); });
  // 0.1 + 0.5 + 0.1 = 0.7 s: the star has faded by now, and burst() came at 0.6 s.
  tweens.after(DEPARTURE + FLIGHT + FADE, *this, [star, landed = std::move(landed)] {
    star->removeFromParent(true);
    if (landed) landed();
  });
}

void EndGameBonusEffect::prepare() {
  if (_sky && !_sky->isDisposed()) return;
  _sky = rt::make<rt::Container>();
  _services.view->addEffect(_sky);
  _sparks = rt::make<rt::ParticleSystem>(_services.assets.getPex("starsRandomWhitePS"),
                                         _services.texture("starSharpPS"));
  rt::ParticleSettings& settings = _sparks->settings();
  settings.emissionRate = 350;
  settings.startColorVariance = settings.endColorVariance = {0, 0, 0, 0};
  _sky->addChild(_sparks);
  _services.engine.frames.add(*_sparks);
}

void EndGameBonusEffect::ring(rt::Point place) {
  const auto ring = rt::make<rt::Image>(_services.texture("circlePS"));
  DisplayUtils::movePivotToCenter(*ring);
  ring->setPosition(place.x, place.y);
  ring->setScale(0.2);
  _sky->addChild(ring);
  _services.engine.pausable.tween(*ring, 0.1).to("scale", 2);
  // Full grown at 0.1 s, the ring stays until 0.2 s and has faded at 0.3 s.
  _services.engine.pausable.tween(*ring, 0.1).delay(0.2).to("alpha", 0).then([ring] {
    ring->removeFromParent(true);
  });
}

void EndGameBonusEffect::burst(rt::Point place) {
  prepare();
  ring(place);
  _sparks->start(0.03, place);
}

void EndGameBonusEffect::onRelease() {
  if (_sky) _sky->removeFromParent(true);
  _sky = nullptr;
  rt::Object::onRelease();
}

}  // namespace match
