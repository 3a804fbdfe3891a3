/*
 * Shows a flask as a pile of pictures, some of them tinted in the piece's colour. The parts are
 * built once and then changed in place. The "fill" effect raises the dye and sets off an endless
 * boil with sparks. showMotion() ends both, squeezes the flask until it vanishes, and then throws
 * splashes towards four corners from the sprite's place.
 */
#include "view/sprites/DiagonalColorSplasherSprite.h"

#include <numbers>

#include "assets/ParticleName.h"
#include "view/GameView.h"
#include "view/effect/EffectPicture.h"

namespace match {
namespace {

// Each picture is larger and later than the one before, so the splash seems to travel outwards.
// The second appears at 0.07 and starts to fade at 0.14, just as the third appears.
const EffectPicture SPLASHES[] = {
    {"splasher_splash_0", 0.6, 0.6, 1, 0.5, {{0, 0.1, {{"scale", 1.2}}}, {0.1, 0.05, {{"alpha", 0}}}}},
    {"splasher_splash_1", 1.2, 1.2, 0, 0.5, {{0.07, 0.02, {{"alpha", 1}}}, {0.14, 0.1, {{"alpha", 0}}}}},
    {"splasher_splash_2", 1.5, 1.5, 0, 0.5, {{0.14, 0.02, {{"alpha", 1}}}, {0.21, 0.1, {{"alpha", 0}}}}},
    {"splasher_splash_3", 1.8, 1.8, 0, 0.5, {{0.21, 0.02, {{"alpha", 1}}}, {0.3, 0.25, {{"alpha", 0}}}}},
};

}  // namespace

// Parts go into _flask in the order of the calls, later ones in front, so _flask must exist
// before. Returns null when there is no such picture.
rt::Ref<rt::Image> DiagonalColorSplasherSprite::part(std::string_view name, bool isTinted) const {
  const rt::Ref<rt::Image> image = createImage(name);
  if (!image) return nullptr;
  if (isTinted && isMatchColor(model()->color())) image->setColor(name2LayoutColor(model()->color()));
  _flask->addChild(image);
  return image;
}

void DiagonalColorSplasherSprite::setSprite() {
  // Building again would lose the risen dye and the boil.
  if (_flask) return;
  _flask = rt::make<rt::Container>();
  // It stands on the floor of its cell.
  _flask->setPivot(HALF, CELL);
  _flask->setPosition(HALF, CELL);
  part("splasher_bottle", false);
  part("splasher_fill", true);
  // Hidden until the flask froths.
  _full = part("splasher_full", true);
  if (_full) _full->setVisible(false);
  _top = part("splasher_top", true);
  part("splasher_glass", false);
  if (isMatchColor(model()->color())) {
    constexpr double BELLY = 13;
    if (const rt::Ref<rt::Image> mark = part("mark_" + std::string(toText(model()->color())), false))
      mark->setY(mark->y() + BELLY);
  }
  _cork = part("splasher_cork", false);
  show(_flask);
}

bool DiagonalColorSplasherSprite::showEffect(std::string_view name) {
  if (name != "fill" || !_flask) return false;
  froth();
  return true;
}

void DiagonalColorSplasherSprite::froth() {
  rt::Tweens& tweens = _services.engine.pausable;
  constexpr double LEVEL = 37, RISE = 9;
  if (_full) {
    _full->setVisible(true);
    // Only what lies below the clip's upper edge is seen. Moving that edge from 37 to 28 makes the
    // dye rise without stretching its picture.
    _full->setClip({0, LEVEL, CELL, CELL});
    tweens.tween(*_full, 0.45).to("clipY", LEVEL - RISE);
  }
  // The surface rises by as much and as fast as the clip opens. Its shift of 0.1 cell is half of
  // the 0.2 lost in width, which keeps it in the middle.
  if (_top) tweens.tween(*_top, 0.45).by("y", -RISE).to("scaleX", 0.8).by("x", 0.1 * CELL);
  constexpr std::string_view SPARKS = ParticleName::sparkleAreaPS, DROP = ParticleName::sphere;
  if (auto* sparks = stream(*_flask, {HALF, CELL - 22}, {SPARKS, DROP, 0.32}))
    sparks->settings().endSize.value = 65;
  if (auto* sparks = stream(*_flask, {HALF, LEVEL - RISE}, {SPARKS, DROP, 0.2}))
    sparks->settings().endSize.value = 75;
  const rt::Ref<rt::Timeline> boiling = tweens.timeline(*_flask);
  boiling->tween(*_flask, 0.075).to("scaleX", 0.95).to("scaleY", 1.05).ease(rt::Ease::sineInOut);
  boiling->tween(*_flask, 0.075).to("scaleX", 1.03).to("scaleY", 0.97).ease(rt::Ease::sineInOut);
  // Repeats without end; showMotion() has to clear it.
  boiling->repeat(-1).play();
}

void DiagonalColorSplasherSprite::showMotion(const Animation&) {
  if (!_flask) return;
  constexpr double BURST = 0.45;
  endStreams();
  rt::Tweens& tweens = _services.engine.pausable;
  // The boil changes the same scales as the squeeze below and would fight with it.
  tweens.killTweensOf(*_flask);
  // Squashed until 0.2, stretched until 0.3, faded out at 0.45, which is when the splashes start.
  tweens.tween(*_flask, 0.2).to("scaleY", 0.65).to("scaleX", 1.15).ease(rt::Ease::quadIn);
  tweens.tween(*_flask, 0.1).delay(0.2).to("scaleX", 0.85).to("scaleY", 1.35);
  tweens.tween(*_flask, 0.15).delay(0.3).to("alpha", 0);
  if (_cork) tweens.tween(*_cork, 0.15).delay(0.3).by("y", -50);
  // The colour is read now and carried along, so the splash doesn't depend on what the model says
  // by then.
  tweens.after(BURST, *this, [this, color = name2LayoutColor(model()->color())] {
    for (const EffectPicture& splash : SPLASHES)
      splash.play(_services, toAllCorners(splash.texture, color), {x(), y()}, {});
  });
}

// Each picture is one corner's, and begins near its own lower right one.
rt::Ref<rt::Container> DiagonalColorSplasherSprite::toAllCorners(std::string_view name,
                                                                 uint32_t color) const {
  constexpr double SOURCE = 60;
  constexpr int CORNERS = 4;
  const auto star = rt::make<rt::Container>();
  for (int i = 0; i < CORNERS; ++i) {
    const rt::Ref<rt::Image> splash = createImage(name);
    if (!splash) continue;
    // With no position set, this point of the picture lies on the star's origin, and the four
    // copies turn around it by 0, 90, 180 and 270 degrees.
    splash->setPivot(SOURCE, SOURCE);
    splash->setRotation(i * std::numbers::pi / 2);
    splash->setColor(color);
    star->addChild(splash);
  }
  return star;
}

}  // namespace match
