/*
 * Moves one companion across the board in hops and sends it away when no further hop follows.
 * hop() brings it in if needed, and its timer calls `landed` and then decides whether to leave().
 * A companion on its way out is kept only as a weak reference, so that a new one can enter
 * meanwhile and onRelease() can still remove both.
 */
#include "view/effect/CompanionEffect.h"

#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "runtime/motion/Timeline.h"
#include "view/GameView.h"

namespace match {
namespace {

constexpr double FIRST_HOP = 1.2, HOP = 0.7, EXIT = 0.75;
constexpr double OUTSIDE = -200;
constexpr double BOARD_HEIGHT = GameConfig::BOARD_BASE_SIZE * GameConfig::BLOCK_SIZE;

// It looks where it goes.
void jump(rt::Tweens& tweens, rt::DisplayObject& companion, rt::Point aim, double height, double seconds) {
  // Only the sign of scaleX changes, so the size is kept; a hop on the spot keeps the old facing.
  const double way = aim.x - companion.x();
  if (way != 0) companion.setScaleX(std::copysign(companion.scaleX(), way));
  tweens.tween(companion, seconds)
      .bent({companion.x() + way / 2, aim.y - height}, aim)
      .ease(rt::Ease::quadIn);
}

// The facing is read from scaleX at the call, so jump() has to come first.
void grow(rt::Tweens& tweens, rt::DisplayObject& companion, double scale, double seconds, double delay,
          rt::Ease ease) {
  tweens.tween(companion, seconds)
      .delay(delay)
      .to("scaleX", std::copysign(scale, companion.scaleX()))
      .to("scaleY", scale)
      .ease(ease);
}

}  // namespace

void CompanionEffect::hop(std::string_view who, GameSprite* sprite, std::function<void()> landed) {
  const bool isFirst = !_companion || _who != who;
  if (isFirst) enter(who);
  const double seconds = isFirst ? FIRST_HOP : HOP;
  rt::Tweens& tweens = _services.engine.pausable;
  // Without a sprite it hops where it stands, and `landed` still comes.
  const rt::DisplayObject& aim = sprite ? *sprite : *_companion;
  jump(tweens, *_companion, {aim.x(), aim.y()}, 100, seconds);
  grow(tweens, *_companion, 1.25, seconds / 2, 0, rt::Ease::quadOut);
  grow(tweens, *_companion, 1, seconds / 2, seconds / 2, rt::Ease::quadIn);
  // The number tells whether this was the last call. If `landed` calls hop() again, _hops goes
  // from 1 to 2, 1 no longer matches, and the companion stays.
  tweens.after(seconds, *this, [this, hop = ++_hops, landed = std::move(landed)] {
    landed();
    if (hop == _hops) leave();
  });
}

void CompanionEffect::enter(std::string_view who) {
  if (_companion) leave();
  _who = who;
  _companion = _services.makeCompanion(who);
  _companion->setPosition(OUTSIDE, BOARD_HEIGHT);
  _services.view->addEffect(_companion);
  Sounds::playVO(Sounds::POMO_GAME_1);
}

void CompanionEffect::leave() {
  constexpr double LEAN = M_PI / 18, SWING = 0.3;
  rt::Tweens& tweens = _services.engine.pausable;
  rt::DisplayObject& companion = *_companion;
  const rt::Ref<rt::Timeline> wiggle = tweens.timeline(companion);
  for (const double angle : {LEAN, -LEAN, LEAN, -LEAN})
    wiggle->tween(companion, SWING).to("rotation", angle).ease(rt::Ease::sineInOut);
  wiggle->then([&tweens, &companion] {
    jump(tweens, companion, {OUTSIDE, OUTSIDE}, 40, EXIT);
    grow(tweens, companion, 1.5, EXIT, 0, rt::Ease::quadOut);
    tweens.after(EXIT, companion, [&companion] { companion.removeFromParent(true); });
  });
  wiggle->play();
  // With _companion empty, the next hop() counts as a first one and enters anew.
  _leaving.emplace_back(std::exchange(_companion, nullptr));
}

void CompanionEffect::onRelease() {
  if (_companion) std::exchange(_companion, nullptr)->removeFromParent(true);
  for (const auto& companion : std::exchange(_leaving, {})) {
    if (companion) companion->removeFromParent(true);
  }
  rt::Object::onRelease();
}

}  // namespace match
