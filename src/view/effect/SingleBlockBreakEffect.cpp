/*
 * Plays a spoon's blow on a piece, and is only a picture: nothing here touches the model. start()
 * schedules the whole show at once on the pausable tweens and ties each step to the spoon, which
 * takes itself off the board at the end. At the blow, hit() adds the shake, the ring and the star
 * dots around the same place.
 */
#include "view/effect/SingleBlockBreakEffect.h"

#include "animation/ShakeController.h"
#include "assets/Sounds.h"
#include "runtime/effects/ParticleSystem.h"
#include "runtime/stage/MovieClip.h"
#include "view/GameView.h"
#include "view/effect/EffectPicture.h"

namespace match {
namespace {

// The blow shows at 0.75 + 0.4 = 1.15 s, which is 0.05 s before HIT.
constexpr double SPOON_FLIGHT = 0.75, BLOW = SPOON_FLIGHT + 0.4;
constexpr double FRAMES_PER_SECOND = 30;
// Where the spoon hits, within its picture.
constexpr rt::Point TIP = {110, 80};

const EffectPicture RING = {"circlePS", 1.2, 1.2, 1, 0.5, {{0, 0.2, {{"scale", 2.6}, {"alpha", 0}}}}};

void hit(ViewServices& services, rt::Point place) {
  rt::Container& board = services.view->container();
  rt::make<ShakeController>(services.engine.pausable, board)->shake(0.35, 9, 9, true);
  RING.show(services, place);
  const auto dots =
      rt::make<rt::ParticleSystem>(services.assets.getPex("dotsPS"), services.texture("starFlashPS"));
  dots->settings().speed.value *= 2.4;
  // The listener belongs to the dots themselves, so it holds a plain reference; a counted one
  // would keep them alive through themselves.
  dots->on("complete", *dots, [&dots = *dots](rt::Event&) { dots.removeFromParent(true); });
  services.view->addEffect(dots);
  services.engine.frames.add(*dots);
  dots->start(0.03, place);
}

}  // namespace

void SingleBlockBreakEffect::start(ViewServices& services, const GameObject& target,
                                   std::optional<rt::Point> home) {
  if (!services.view) return;
  const rt::Container& board = services.view->container();
  const rt::Point place = GameSprite::placeOf(target);
  // A given home is turned from stage into board coordinates. Without one, a board 9 cells high
  // gives a start 11 cells down, in the target's column.
  const rt::Point begin = home ? board.globalToLocal(*home)
                               : rt::Point{place.x, (target.board().height() + 2) * GameSprite::CELL};
  const auto spoon = rt::make<rt::MovieClip>(services.assets.getTextures("spoonAnim_0"), FRAMES_PER_SECOND);
  spoon->setLooping(false);
  spoon->pause();
  // With the pivot on the tip, each position below says where the spoon hits, not where its
  // picture begins.
  spoon->setPivot(TIP.x, TIP.y);
  spoon->setPosition(begin.x, begin.y);
  spoon->setScale(0.5);
  services.view->addEffect(spoon);
  services.engine.frames.add(*spoon);
  Sounds::playSound(Sounds::SOUND_BOOSTER_SINGLE_BLOCK_BREAKER);

  rt::Tweens& tweens = services.engine.pausable;
  tweens.tween(*spoon, SPOON_FLIGHT).through({{(begin.x + place.x) / 2, place.y - 180}, place});
  tweens.tween(*spoon, SPOON_FLIGHT).to("scale", 1).ease(rt::Ease::sineInOut);
  tweens.after(SPOON_FLIGHT, *spoon, [&spoon = *spoon] { spoon.play(); });
  tweens.after(BLOW, *spoon, [&services, place] { hit(services, place); });
  // Takes 1.85 - 1.2 = 0.65 s after its delay, so it ends at LENGTH.
  tweens.tween(*spoon, LENGTH - HIT)
      .delay(HIT)
      .by("y", 50)
      .by("x", -6)
      .to("alpha", 0)
      .to("rotation", -0.24 * M_PI)
      .ease(rt::Ease::cubicIn)
      .then([&spoon = *spoon] { spoon.removeFromParent(true); });
}

}  // namespace match
