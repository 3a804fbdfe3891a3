/*
 * Shows the three MARKS and a burst of stars at each matchable piece that shares the tapped one's
 * colour. It only shows this: no piece is changed here, and nothing reports the end, so a caller
 * has to wait for LENGTH by itself.
 */
#include "view/effect/SameColorBreakEffect.h"

#include "assets/Sounds.h"
#include "runtime/effects/ParticleSystem.h"
#include "view/GameView.h"
#include "view/effect/EffectPicture.h"

namespace match {
namespace {

constexpr double CELL_SHARE = 0.42;
// A full turn each 0.8 s, so the ring makes one and a quarter in its second.
constexpr double TURN = 2 * M_PI / 0.8;

// The ring is gone at 1 s, the rainbow and the flash at 1.4 s, all within LENGTH. The rainbow
// starts at scale 0 and so is unseen until its first row begins at 0.5 s.
const EffectPicture MARKS[] = {
    {"selectCirclePS",
     CELL_SHARE,
     CELL_SHARE,
     0,
     0.5,
     {{0, 0.2, {{"alpha", 1}}}, {0, 1, {{"rotation", TURN}}, rt::Ease::linear}, {0.6, 0.4, {{"alpha", 0}}}}},
    {"color_breaker",
     0,
     0,
     1,
     0.5,
     {{0.5, 0.5, {{"scale", 0.55}}, rt::Ease::backOut}, {1, 0.4, {{"scale", 0}}, rt::Ease::backIn}}},
    {"whiteFlashCrossPS",
     0.5,
     0.5,
     0,
     0.5,
     {{1, 0.2, {{"alpha", 1}, {"scale", 0.6}}},
      {1.2, 0.2, {{"alpha", 0}, {"scale", 0.1}}, rt::Ease::cubicIn}}}};

}  // namespace

void SameColorBreakEffect::start(ViewServices& services, const GameObject& tapped) {
  if (!services.view) return;
  // One system for all of them.
  const auto stars = rt::make<rt::ParticleSystem>(services.assets.getPex("starsRotatingPS"),
                                                  services.texture("starOutlinePS"));
  stars->on("complete", *stars, [&stars = *stars](rt::Event&) { stars.removeFromParent(true); });
  services.view->addEffect(stars);
  services.engine.frames.add(*stars);
  for (const rt::Ref<GameObject>& piece : tapped.board().objects()) {
    // Empty places on the board are skipped, as are pieces without a sprite. The tapped piece gets
    // no exception and is marked if it passes.
    if (!piece || !piece->matchable() || piece->color() != tapped.color() || !GameSprite::of(piece.get()))
      continue;
    const rt::Point place = GameSprite::placeOf(*piece);
    for (const EffectPicture& mark : MARKS) mark.show(services, place);
    stars->start(0.4, place);
  }
  Sounds::playSound(Sounds::SOUND_BOOSTER_RAINBOW_MALLET);
}

}  // namespace match
