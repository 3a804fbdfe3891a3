/*
 * Shows a splat and a ring of small bubbles that fly out from the sprite's place. All pictures
 * share one container, so a single timer at the end removes the lot.
 */
#include "view/effect/BubbleMakerEffect.h"

#include "app/display/DisplayUtils.h"
#include "runtime/stage/Image.h"
#include "view/GameView.h"

namespace match {
namespace {

// Two bubbles for each.
constexpr rt::Point QUARTERS[] = {{-1, -1}, {-1, 1}, {1, 1}, {1, -1}};

// The position is set after the pivot, so that the picture's middle lies on the origin of the
// splash.
rt::Ref<rt::Image> picture(ViewServices& services, rt::Container& splash, const char* name) {
  const auto image = rt::make<rt::Image>(services.texture(name));
  DisplayUtils::movePivotToCenter(*image);
  image->setPosition(0, 0);
  splash.addChild(image);
  return image;
}

}  // namespace

void BubbleMakerEffect::start(ViewServices& services, GameSprite& sprite) {
  rt::Tweens& tweens = services.engine.pausable;
  rt::Random& random = services.random;
  const auto splash = rt::make<rt::Container>();
  splash->setPosition(sprite.x(), sprite.y());

  const rt::Ref<rt::Image> splat = picture(services, *splash, "bubble_big_splat");
  splat->setAlpha(0.5);
  splat->setScale(0.5);
  tweens.tween(*splat, 0.2).to("alpha", 1).to("scale", 1).ease(rt::Ease::linear);
  tweens.tween(*splat, 0.2).delay(0.2).to("alpha", 0).to("scale", 0.8).ease(rt::Ease::linear);

  for (int i = 0; i < NUM_BUBBLES; ++i) {
    // Eight bubbles give the indices 0 to 3. A NUM_BUBBLES above 8 would need more quarters.
    const rt::Point quarter = QUARTERS[i / 2];
    // Never quite 0, so that it has a direction.
    const rt::Point way = {quarter.x * random.between(0.01, 1), quarter.y * random.between(0.01, 1)};
    // This brings each bubble to a distance of 10, whatever was drawn: (0.3, 0.4) has length 0.5
    // and becomes (6, 8). It then flies to three times that, (18, 24).
    const rt::Point start = way * (10 / way.length());
    const rt::Ref<rt::Image> bubble = picture(services, *splash, "bubble_splat");
    bubble->setPosition(start.x, start.y);
    bubble->setScale(random.between(0.5, 1));
    bubble->setAlpha(0);
    tweens.tween(*bubble, 0.2)
        .delay(0.2)
        .to("x", 3 * start.x)
        .to("y", 3 * start.y)
        .onStart([&bubble = *bubble] { bubble.setAlpha(1); });
    tweens.tween(*bubble, 0.2).delay(0.4).to("alpha", 0);
  }
  services.view->addEffect(splash);
  // The last fade ends at 0.4 + 0.2 = 0.6 seconds, so this has to grow with the tweens above.
  tweens.after(0.6, *splash, [splash] { splash->removeFromParent(true); });
}

}  // namespace match
