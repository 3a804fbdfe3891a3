/*
 * Assembles a soda bottle from layered parts and shows the hits it took as the height of its
 * liquid. createSprite makes a full, upright bottle without needing a sprite, so goal pictures use
 * it too. On the board, build turns that bottle and hides the liquid, and setSprite then raises
 * the level and shakes the bottle whenever the hit count changes.
 */
#include "view/sprites/SodaSprite.h"

#include <algorithm>
#include <cmath>

namespace match {
namespace {

// The belly of the bottle, which the liquid fills.
constexpr rt::Rect BELLY = {15, 24, 38, 36};

// An empty bottle shows its colour too, through tinted glass.
constexpr uint32_t halfWhite(uint32_t color) {
  // Averages each channel with white. The mask drops the bit that the shift carries into the
  // channel below: 0xFF0000 becomes 0xFF8080.
  return 0x808080 + ((color >> 1) & 0x7F7F7F);
}

// The shape of its colour, on the belly.
void addMark(const AssetManager& assets, rt::Container& whole, MatchColor color) {
  const rt::Ref<rt::Texture> shape = assets.getTexture("mark_" + std::string(toText(color)));
  if (!shape) return;
  const auto mark = rt::make<rt::Image>(shape);
  mark->setName("mark");
  mark->setPivot(mark->ownWidth() / 2, mark->ownHeight() / 2);
  mark->setScale(0.85);
  mark->setPosition(BELLY.centre().x, BELLY.centre().y + 6);
  whole.addChild(mark);
}

}  // namespace

SodaSprite::Bottle SodaSprite::createSprite(const AssetManager& assets, MatchColor color) {
  const Bottle bottle{rt::make<rt::Container>(), rt::make<rt::Container>()};
  bottle.fill->setPosition(BELLY.x, BELLY.y);
  // The order is that of drawing, back to front: the liquid lies between bottle and glass. A part
  // without a texture is left out.
  for (const std::string_view part : {"soda_bottle", "soda_fill", "soda_glass", "soda_hat"}) {
    rt::Ref<rt::Texture> texture = assets.getTexture(part);
    if (!texture) continue;
    const bool isFill = part == "soda_fill", isHat = part == "soda_hat";
    const auto image = rt::make<rt::Image>(std::move(texture));
    image->setOwnSize(isFill ? BELLY.width : CELL, isFill ? BELLY.height : CELL);
    image->setName(std::string(part));
    if ((isFill || isHat) && isMatchColor(color)) image->setColor(name2LayoutColor(color));
    if (part == "soda_bottle" && isMatchColor(color)) image->setColor(halfWhite(name2LayoutColor(color)));
    if (isFill) bottle.fill->addChild(image);
    bottle.whole->addChild(isFill ? rt::Ref<rt::DisplayObject>(bottle.fill)
                                  : rt::Ref<rt::DisplayObject>(image));
  }
  if (isMatchColor(color)) addMark(assets, *bottle.whole, color);
  return bottle;
}

void SodaSprite::build() {
  const Bottle bottle = createSprite(_services.assets, model()->color());
  _bottle = bottle.whole;
  _bottle->setPivot(HALF, HALF);
  _bottle->setPosition(HALF, HALF);
  // Drawn upright.
  const Direction way = direction(model()->data().text());
  // The arguments are swapped from the usual order so that up gives 0; right, with steps 1 and 0,
  // gives pi / 2, a quarter turn clockwise.
  _bottle->setRotation(std::atan2(stepX(way), stepY(way)));
  // A heart on its side would be anything.
  if (rt::DisplayObject* mark = _bottle->find("mark")) mark->setRotation(-_bottle->rotation());
  _fill = bottle.fill;
  // The window starts a full belly height down, just below the liquid, so nothing of it is seen
  // until clipY falls.
  _fill->setClip({0, BELLY.height, BELLY.width, BELLY.height});
  show(_bottle);
}

void SodaSprite::setSprite() {
  if (!_bottle) build();
  const int hits = model()->explodeCount, goal = model()->explodeNum;
  // _shownHits starts at 1, so a bottle that begins with one hit is empty and stays still.
  if (hits == _shownHits) return;
  _shownHits = hits;
  // The first hit counts as empty. With a goal of 5, three hits give 2 / 4 = 0.5 and clipY goes to
  // 18 of 36. The max keeps a goal of 1 from dividing by zero.
  const double level = std::clamp((hits - 1.0) / std::max(goal - 1, 1), 0.0, 1.0);
  _services.engine.pausable.tween(*_fill, 0.3).to("clipY", BELLY.height * (1 - level));
  shake(hits >= goal);
}

void SodaSprite::shake(bool forEver) {
  constexpr double TILT = 0.0873;
  const double step = forEver ? 0.035 : 0.025, home = _bottle->rotation();
  // An endless shake would otherwise go on beside the new one and fight over the rotation.
  _services.engine.plain.killTweensOf(*_bottle);
  const rt::Ref<rt::Timeline> timeline = _services.engine.plain.timeline(*_bottle);
  for (double angle : {home + TILT, home - TILT, home})
    timeline->tween(*_bottle, step).to("rotation", angle).ease(rt::Ease::linear);
  timeline->repeat(forEver ? -1 : 5).play();
}

}  // namespace match
