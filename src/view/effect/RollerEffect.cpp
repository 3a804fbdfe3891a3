/*
 * Rolls one picture at even speed along the sprite's row, from beyond the left edge of the screen
 * to beyond the right. The edges are converted to the space of the sprite's parent.
 */
#include "view/effect/RollerEffect.h"

#include "app/display/DisplayUtils.h"
#include "assets/Sounds.h"
#include "runtime/stage/Image.h"
#include "runtime/stage/Stage.h"
#include "view/GameView.h"

namespace match {

void RollerEffect::start(ViewServices& services, GameSprite& sprite) {
  Sounds::playSound(Sounds::SOUND_BOOSTER_ROW_BREAKER);
  // The sound has been played by now, so a sprite without a parent is still heard.
  if (!sprite.parent()) return;
  const auto roller = rt::make<rt::Image>(services.texture("rollerPS"));
  DisplayUtils::movePivotToCenter(*roller);
  const double left = sprite.parent()->globalToLocal({0, 0}).x;
  const double right = sprite.parent()->globalToLocal({services.engine.stage->stageWidth(), 0}).x;
  // The pivot is central: with the edge at -50 and a width of 200 it starts at -250, its right
  // side 100 short of the screen.
  roller->setPosition(left - roller->width(), sprite.y());
  services.view->addEffect(roller);
  services.engine.pausable.tween(*roller, 1.25)
      .delay(0.1)
      .to("x", right + roller->width())
      .ease(rt::Ease::linear)
      .then([roller] { roller->removeFromParent(true); });
}

}  // namespace match
