/*
 * Moves a pastry bag up through the column of a sprite while a particle system leaves cream at its
 * tip. Bag and cream sit in one container, so the bag's position can serve as the emitter's
 * without conversion. The bag's arrival stops the cream and reports completion; the container
 * stays until the cream's own "complete" event.
 */
#include "view/effect/FrostingEffect.h"

#include "assets/Sounds.h"
#include "runtime/effects/ParticleSystem.h"
#include "runtime/stage/Image.h"
#include "runtime/stage/Stage.h"
#include "view/GameView.h"

namespace match {

void FrostingEffect::start(ViewServices& services, GameSprite& sprite, bool isMobile,
                           std::function<void()> complete) {
  // Without a parent there is no space to measure the screen in, so nothing is shown and
  // `complete` isn't called.
  if (!sprite.parent()) return;
  rt::Engine& engine = services.engine;
  const auto sweep = rt::make<rt::Container>();
  const auto bag = rt::make<rt::Image>(services.texture("pastryBagPS"));
  const auto cream =
      rt::make<rt::ParticleSystem>(services.assets.getPex("fireworkPS"), services.texture("bigBang1PS"));
  sweep->addChild(cream);
  sweep->addChild(bag);
  // Taken before the scaling below, while width() is still that of the unscaled picture. With the
  // pivot at the top edge, the tip is at y plus height.
  bag->setPivot(bag->width() / 2, 0);
  if (isMobile) bag->setScale(0.5);

  const double height = bag->height();
  const double bottom = sprite.parent()->globalToLocal({0, engine.stage->stageHeight()}).y;
  const double top = sprite.parent()->globalToLocal({0, 0}).y;
  // With a height of 200, a bottom of 900 and a top of -100, the bag goes from 850 to -500.
  const double begin = bottom - height / 4, end = top - 2 * height;
  bag->setPosition(sprite.x(), begin);
  bag->setAlpha(0);
  services.view->addEffect(sweep);
  engine.pausable.tween(*bag, 0.25).to("alpha", 1).ease(rt::Ease::cubicIn);
  // The cream stays where the bag's tip has left it.
  engine.pausable.tween(*bag, 1)
      .delay(0.4)
      .to("y", end)
      .ease(rt::Ease::sineIn)
      .onUpdate([&bag = *bag, &cream = *cream] {
        cream.settings().emitter = {bag.x(), bag.y() + bag.height()};
      })
      .then([&cream = *cream, complete = std::move(complete)] {
        cream.stop();
        if (complete) complete();
      });
  cream->on("complete", *sweep, [&sweep = *sweep](rt::Event&) { sweep.removeFromParent(true); });
  engine.plain.after(0.55, *sweep, [] { Sounds::playSound(Sounds::SOUND_BOOSTER_COLUMN_BREAKER); });
  // The bag waits 0.4 s before it moves and updates the emitter, so the first cream needs the
  // tip's place from here.
  cream->settings().emitter = {bag->x(), begin + height};
  engine.frames.add(*cream);
  cream->start();
}

}  // namespace match
