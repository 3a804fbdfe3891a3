/*
 * Gives a few blockers and covers their own look on top of what the base sprites draw. Most of it
 * depends on the model's hit counts or size, read anew whenever the picture is set. Some of it
 * shows only on boards that aren't in play.
 */
#include "view/sprites/BlockerSprites.h"

#include <algorithm>
#include <numbers>

#include "runtime/core/Numbers.h"
#include "view/effect/EffectPicture.h"

namespace match {
namespace {

const EffectPicture TAFFY_BLAST = {
    .texture = "taffy_blast",
    .steps = {{0, 0.14, {{"scale", 1.45}}}, {0.3, 0.4, {{"alpha", 0}, {"scaleY", 1.9}}}}};

}  // namespace

void RockCandySprite::setSprite() {
  MatchSprite::setSprite();
  // With explodeNum 3 the crust shows at explodeCount 0 and is gone from the first hit on, though
  // two more are needed.
  const bool hasCrust = model()->explodeNum > 1 && model()->explodeCount < 1;
  const rt::Ref<rt::Image> crust = hasCrust ? createImage("rock_candy_border") : nullptr;
  if (crust) spriteContainer()->addChild(crust);
}

void PebbleSprite::onCreated() {
  MatchSprite::onCreated();
  // The labels are added once, at creation, and don't follow later changes of the data.
  if (!model() || model()->board().isGameBoard()) return;
  constexpr struct {
    const char* key;
    double x;
  } LIMITS[] = {{"min", 0}, {"max", 45}};
  for (const auto& limit : LIMITS) {
    const int count = rt::toInt(rt::toNumber(model()->data()[limit.key]));
    const auto text = rt::make<rt::TextField>(25, 40, std::to_string(count), "Verdana", 25, 0xFFFFFF, true);
    text->setX(limit.x);
    addChild(text);
  }
}

bool TaffySprite::showEffect(std::string_view name) {
  if (name != "break") return false;
  TAFFY_BLAST.show(_services, {x(), y()});
  return true;
}

void PopsicleCoverSprite::setSprite() {
  MatchSprite::setSprite();
  if (!model()->board().isGameBoard()) setAlpha(0.5);
}

std::string PopsicleCoverSprite::textureName() const {
  constexpr int THICKEST = 3;
  // With 5 hits needed and 1 taken, 4 are left and the picture is that of 3 layers. At 0 left it
  // stays at 1, so the name always fits one of the three pictures.
  const int layers = std::clamp(model()->explodeNum - model()->explodeCount, 1, THICKEST);
  return "popsicle_cover_" + std::to_string(layers) + "_layer";
}

// The long one is drawn upright.
void PopsicleSprite::setSprite() {
  const int width = model()->fieldWidth(), height = model()->fieldHeight();
  const int across = std::min(width, height), along = std::max(width, height);
  const rt::Ref<rt::Image> picture = width == height
                                         ? createImage("popsicle_square", CELL * width, CELL * height)
                                         : createImage("popsicle_rectangle", CELL * across, CELL * along);
  // For a piece 4 cells wide and 2 high, the picture is made 2 by 4, held by its middle at (1, 2),
  // put at (2, 1) and given a quarter turn. Pivot and position differ because one counts in the
  // upright picture and the other in the covered field.
  if (picture) {
    picture->setPivot(HALF * across, HALF * along);
    picture->setPosition(HALF * width, HALF * height);
    if (width > height) picture->setRotation(std::numbers::pi / 2);
  }
  show(picture);
}

void InvisibleBrickSprite::setText() {
  if (!model()->board().isGameBoard()) setTextWith("B");
}

}  // namespace match
