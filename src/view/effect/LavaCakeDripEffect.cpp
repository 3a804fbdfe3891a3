/*
 * Lets a short burst of drips fall from the middle of a lava cake, half a cell to the right of its
 * sprite's place. The effect layer keeps the system until its "complete" event removes it.
 */
#include "view/effect/LavaCakeDripEffect.h"

#include "runtime/effects/ParticleSystem.h"
#include "view/GameView.h"

namespace match {

void LavaCakeDripEffect::start(ViewServices& services, GameSprite& sprite) {
  const auto drips = rt::make<rt::ParticleSystem>(services.assets.getPex("lavaCakeDripPS"),
                                                  services.texture("lavacake_drip"));
  // It is two cells wide.
  drips->setPosition(sprite.x() + GameSprite::HALF, sprite.y() - 1);
  services.view->addEffect(drips);
  services.engine.frames.add(*drips);
  drips->start(0.4);
  // A plain reference is enough as the listener lives within the system; a counted one would form
  // a cycle.
  drips->on("complete", *drips, [&drips = *drips](rt::Event&) { drips.removeFromParent(true); });
}

}  // namespace match
