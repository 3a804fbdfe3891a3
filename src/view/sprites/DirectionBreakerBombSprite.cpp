/*
 * Puts a bull together from legs, body, head and eyes, and keeps it in step with its model. Each
 * setSprite() compares the model's direction and hit count with those last shown, and animates
 * only what has changed. The turn acts on the whole bull, while snorting, raging and scraping act
 * on parts inside it, so they can run together. showMotion() moves the sprite itself to the end of
 * its run.
 */
#include "view/sprites/DirectionBreakerBombSprite.h"

#include <cmath>
#include <numbers>

#include "assets/ParticleName.h"
#include "view/GameView.h"

namespace match {
namespace {

constexpr double CALM = 0.88, WILD = 1.04;

}  // namespace

void DirectionBreakerBombSprite::build() {
  // Lets each part turn about the middle of the cell. A picture that wasn't found passes through
  // as null, so the users of the part check it.
  auto centred = [](auto&& part) {
    if (!part) return part;
    part->setPivot(HALF, HALF);
    part->setPosition(HALF, HALF);
    return part;
  };
  _bull = centred(rt::make<rt::Container>());
  _body = centred(rt::make<rt::Container>());
  _legs = centred(createImage("bull_legs"));
  _head = centred(createImage("bull_head"));
  _eyes = centred(createImage("bull_eyes"));
  // Legs go in before the body and so lie under it. Head and eyes belong to the body and shake
  // with it.
  if (_legs) _bull->addChild(_legs);
  if (const rt::Ref<rt::Image> body = createImage("bull_body")) _body->addChild(body);
  if (_head) _body->addChild(_head);
  if (_eyes) {
    _eyes->setVisible(false);
    _body->addChild(_eyes);
  }
  _bull->addChild(_body);
  _bull->setScale(CALM);
  // The first heading is set at once; setSprite() then finds no difference and doesn't turn a new
  // bull.
  _heading = direction2Rotation(direction(model()->data().text()));
  _bull->setRotation(_heading);
  show(_bull);
}

// Always on with the clock, also from north-west to north.
void DirectionBreakerBombSprite::setSprite() {
  constexpr double TIME = 0.35, turn = 2 * std::numbers::pi;
  if (!_bull) build();
  const double way = direction2Rotation(direction(model()->data().text()));
  // Brings the difference between minus and plus half a turn, which gives the shorter way round,
  // in either sense. From 315 degrees to 0 it is 45, not -315.
  const double left = std::remainder(way - _heading, turn);
  if (std::abs(left) > 0.01) {
    // The sum may go past a full turn. Storing the plain direction instead would make the next
    // tween spin the long way back.
    _heading += left;
    _services.engine.pausable.tween(*_bull, TIME).to("rotation", _heading).ease(rt::Ease::quadInOut);
  }
  // A redraw without a new hit must not start the loops again.
  if (model()->explodeCount != _shownHits) getWild(model()->explodeCount);
}

void DirectionBreakerBombSprite::getWild(int hits) {
  _shownHits = hits;
  rt::Tweens& tweens = _services.engine.pausable;
  tweens.tween(*_bull, 0.5).to("scale", WILD).ease(rt::Ease::backOut);
  // The dust of the stage before goes before new dust comes.
  endStreams();
  if (hits < 2) {
    stream(*_bull, {HALF, HALF},
           {.emitter = ParticleName::dustCloudPS, .texture = ParticleName::dust, .childIndex = 0});
    if (!_head) return;
    const rt::Ref<rt::Timeline> snorting = tweens.timeline(*_head);
    // Ends upright, so that the head rests straight during the pause.
    for (double angle : {0.15, -0.15, 0.1, 0.0}) snorting->tween(*_head, 0.12).to("rotation", angle);
    snorting->wait(1.6).repeat(-1).play();
    return;
  }
  auto* dust = stream(
      *_bull, {HALF, HALF},
      {.emitter = ParticleName::dustRingPS, .texture = ParticleName::dust, .scale = 0.9, .childIndex = 0});
  if (dust) AnimationToolkit::setParticlesColor(*dust, {1, 1, 1});
  if (_eyes) _eyes->setVisible(true);
  const rt::Ref<rt::Timeline> raging = tweens.timeline(*_body);
  for (double angle : {0.08, -0.08, 0.06, -0.06, 0.0}) raging->tween(*_body, 0.07).to("rotation", angle);
  raging->wait(0.5).repeat(-1).play();
  if (!_legs) return;
  const rt::Ref<rt::Timeline> scraping = tweens.timeline(*_legs);
  scraping->tween(*_legs, 0.25).to("rotation", 0.12);
  scraping->tween(*_legs, 0.25).to("rotation", -0.12);
  scraping->repeat(-1).play();
}

// Over everything that it runs into.
void DirectionBreakerBombSprite::showMotion(const Animation& request) {
  // Adding it to its parent again may let go of it for a moment, and this reference keeps it alive
  // meanwhile.
  const rt::Ref<GameSprite> keep(this);
  if (_eyes) _eyes->setVisible(true);
  // The child added last is drawn in front.
  if (parent()) parent()->addChild(this);
  _services.engine.pausable.tween(*this, request.length)
      .to("x", request.endPoint.x)
      .to("y", request.endPoint.y)
      .ease(rt::Ease::quadIn);
}

}  // namespace match
