/*
 * Moves two pieces across each other with a glove, one after the other, and hands them back to
 * their layers. selectGem() and deselect() run the ring and its stars around the first choice.
 * start() then calls carry() and putDown() twice on timers, and reports the end once. While a
 * piece is in the air it lives in the effect layer, so _carried and _layer remember where it must
 * return to, also when the effect is disposed of halfway.
 */
#include "view/effect/SwapGemsEffect.h"

#include <algorithm>

#include "app/display/DisplayUtils.h"
#include "assets/Sounds.h"
#include "view/GameView.h"

namespace match {
namespace {

constexpr double WAY = 1, SECOND_WAY = 1.1;

// Where the glove passes: each time on another side of the two places.
rt::Point bend(rt::Point one, rt::Point other, int side) {
  constexpr double ASIDE = 75, ABOVE = 100;
  const double top = std::min(one.y, other.y), bottom = std::max(one.y, other.y);
  rt::Point point = {(one.x + other.x) / 2, (top + bottom) / 2};
  // In one column the way swings 75 to the left for side -1 and to the right for side 1.
  if (one.x == other.x) point.x += side * ASIDE;
  if (top == bottom) {
    point.y += side * ABOVE;
  } else if (bottom - top < ASIDE) {
    // Rows that lie close are passed on the far side: with y at 100 and 170, side -1 bends at 175
    // and side 1 at 95. Rows further apart keep the middle.
    point.y = side < 0 ? top + ASIDE : bottom - ASIDE;
  }
  return point;
}

}  // namespace

SwapGemsEffect::SwapGemsEffect(ViewServices& services)
    : _services(services),
      _effect(rt::make<rt::Image>(services.texture("selectCirclePS"))),
      _booster(rt::make<rt::Image>(services.texture("glovePS"))),
      _particle(rt::make<rt::ParticleSystem>(services.assets.getPex("starsRotatingPS"),
                                             services.texture("starSharpSmallPS"))) {
  DisplayUtils::movePivotToCenter(*_effect);
  DisplayUtils::movePivotToCenter(*_booster);
  // The ring lies close around the piece, and the glove shows on all sides of it.
  _effect->setScale(0.6);
  _booster->setScale(0.8);
}

void SwapGemsEffect::selectGem(GameSprite& sprite) {
  // Ends the tweens of the last choice first, so that two turning tweens never work on the same
  // ring.
  deselect();
  _effect->setPosition(sprite.x(), sprite.y());
  _effect->setAlpha(0);
  _services.view->addEffect(_effect);
  _services.engine.pausable.tween(*_effect, 0.2).to("alpha", 1);
  _services.engine.pausable.tween(*_effect, 0.8).to("rotation", 2 * M_PI).ease(rt::Ease::linear).repeat(-1);
  _particle->setPosition(sprite.x(), sprite.y());
  _services.view->addEffect(_particle);
  _services.engine.frames.add(*_particle);
  _particle->start();
}

// The rotation goes back to 0 because the next turn runs to a fixed 2 pi: a ring left at half a
// turn would only make the other half.
void SwapGemsEffect::deselect() {
  _services.engine.pausable.killTweensOf(*_effect);
  _effect->removeFromParent();
  _effect->setRotation(0);
  _services.engine.frames.remove(*_particle);
  _particle->stop(true);
  _particle->removeFromParent();
}

void SwapGemsEffect::start(GameSprite& first, GameSprite& second, std::function<void()> complete) {
  // Both places are read before anything moves, since the second trip needs the place that the
  // first piece has left by then.
  const rt::Point place = {first.x(), first.y()}, other = {second.x(), second.y()};
  _swapped = {&first, &second};
  _services.view->addEffect(_booster);
  carry(&first, place, other, -1);
  Sounds::playSound(Sounds::SOUND_BOOSTER_SWAP);
  // The second sprite may be gone after 1.1 s, hence the weak reference; carry() takes null.
  _services.engine.pausable.after(SECOND_WAY, *this, [=, this, next = rt::Weak<GameSprite>(&second)] {
    putDown();
    carry(next.get(), other, place, 1);
  });
  _services.engine.pausable.after(SECOND_WAY + WAY, *this, [this, complete = std::move(complete)] {
    putDown();
    // From here on the pieces belong to the board again, and a later onDispose() leaves them
    // alone.
    _swapped.clear();
    _booster->removeFromParent();
    complete();
  });
}

void SwapGemsEffect::carry(GameSprite* sprite, rt::Point start, rt::Point end, int side) {
  const std::vector<rt::Point> way = {bend(start, end, side), end};
  _booster->setPosition(start.x, start.y);
  _services.engine.pausable.tween(*_booster, WAY).through(way);
  // The glove has set out already, so a missing sprite changes nothing about the timing.
  if (!sprite || !sprite->parent()) return;
  _carried = sprite;
  // Must be read before addEffect() gives the sprite another parent. The same way serves glove and
  // sprite without conversion, so both layers have to share their coordinates.
  _layer = sprite->parent();
  _services.view->addEffect(sprite);
  _services.engine.pausable.tween(*sprite, WAY).through(way);
}

void SwapGemsEffect::putDown() {
  if (_carried && _layer) _layer->addChild(_carried.get());
  _carried = nullptr;
}

void SwapGemsEffect::onDispose() {
  putDown();
  // Left in the middle: everyone goes home.
  for (const rt::Weak<GameSprite>& sprite : _swapped) {
    if (!sprite) continue;
    sprite->cleanUp();
    sprite->update();
  }
  // Removed for good here, while deselect() and the end of start() only take the parts off the
  // stage to use them again.
  for (const rt::Ref<rt::DisplayObject>& part :
       std::initializer_list<rt::Ref<rt::DisplayObject>>{_effect, _booster, _particle})
    part->removeFromParent(true);
  rt::Object::onDispose();
}

}  // namespace match
