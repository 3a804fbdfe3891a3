/*
 * Splashes juice from the piece's place, in its own colour. A shared table describes the four
 * pictures, and the effect puts the colour's name before each texture ending. Without a match
 * colour nothing is shown.
 */
#include "view/sprites/ColorMiniBombSprite.h"

#include "view/effect/EffectPicture.h"

namespace match {
namespace {

constexpr double SPREADING = 0.2, FADING = 0.8;
// Fading begins at 0.4, twice the spreading time, so the juice lies still for a moment.
const EffectPicture::Step DRYING = {2 * SPREADING, FADING, {{"alpha", 0}}};

// The juice, and the drops that follow it.
const EffectPicture SPLATS[] = {
    {"_splat_h1", 0.2, 1, 1, 0.5, {{0, SPREADING, {{"scaleX", 1.3}}}, DRYING}},
    {"_splat_h2", 1, 1, 0, 0.5, {{0, SPREADING, {{"alpha", 1}}}, DRYING}},
    {"_splat_v1", 1, 0.2, 1, 0.5, {{0, SPREADING, {{"scaleY", 1.3}}}, DRYING}},
    {"_splat_v2", 1, 1, 0, 0.5, {{0, SPREADING, {{"alpha", 1}}}, DRYING}},
};

}  // namespace

void ColorMiniBombSprite::splatEffect() {
  if (!model() || !isMatchColor(model()->color())) return;
  const std::string color(toText(model()->color()));
  for (const EffectPicture& splat : SPLATS)
    splat.show(_services, {x(), y()}, {}, color + std::string(splat.texture));
}

}  // namespace match
