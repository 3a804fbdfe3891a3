/*
 * Puts a picture on the effects layer, runs its timed steps and removes it after the last one.
 * show() makes a centred or hanging image from a texture and passes it to play(), which also takes
 * any other display object.
 */
#include "view/effect/EffectPicture.h"

#include "runtime/stage/Image.h"
#include "view/GameView.h"

namespace match {

rt::Ref<rt::DisplayObject> EffectPicture::show(ViewServices& services, rt::Point place, const Manner& manner,
                                               std::string_view otherTexture) const {
  const rt::Ref<rt::Texture> shown = services.texture(otherTexture.empty() ? texture : otherTexture);
  if (!shown) return nullptr;
  const auto image = rt::make<rt::Image>(shown);
  image->setPivot(image->ownWidth() / 2, image->ownHeight() * pivot);
  image->setColor(manner.color);
  play(services, image, place, manner);
  return image;
}

void EffectPicture::play(ViewServices& services, const rt::Ref<rt::DisplayObject>& shown, rt::Point place,
                         const Manner& manner) const {
  if (!services.view) return;
  shown->setPosition(place.x, place.y);
  shown->setRotation(manner.rotation);
  shown->setScaleX(scale * manner.scale);
  // The length stretches only scaleY, here and in the goals, so a step that uses "scale" ignores
  // it.
  shown->setScaleY(scaleY * manner.scale * manner.length);
  shown->setAlpha(alpha);
  services.view->addBlast(shown);

  rt::Tweens& tweens = services.engine.pausable;
  for (const Step& step : steps) {
    rt::TweenMaker motion = tweens.tween(*shown, step.seconds * manner.time);
    motion.delay(step.delay * manner.time).ease(step.ease);
    for (const auto& [property, value] : step.goals) {
      // A goal of 0.55 at a scale of 0.7 becomes 0.385. Angles are shifted by the first rotation,
      // and other values such as alpha stay as they are.
      const double size = manner.scale * (property == "scaleY" ? manner.length : 1);
      const bool isScale = property.starts_with("scale"), isAngle = property == "rotation";
      motion.to(property, isScale ? value * size : isAngle ? value + manner.rotation : value);
    }
  }
  // The last entry in the list sets the lifetime, even if an earlier one runs longer, so `steps`
  // must not be empty.
  const Step& last = steps.back();
  tweens.after((last.delay + last.seconds) * manner.time, *shown,
               [&shown = *shown] { shown.removeFromParent(true); });
}

}  // namespace match
