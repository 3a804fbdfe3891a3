/*
 * Builds a button two cells wide from stacked pictures and lights one lamp for each hit, until the
 * last lamp charges it. setSprite() builds the stack once and then only catches up with the
 * model's hit count, with _lit as the number of lamps lit so far. light() handles one hit and
 * passes on to activate() at the last. A press then shakes the board and reddens the lamps. The
 * one-cell tile has no states: it is built once, idles and bursts.
 */
#include "view/sprites/ButtonSprites.h"

#include <cmath>
#include <numbers>

#include "animation/ShakeController.h"
#include "assets/ParticleName.h"
#include "view/GameView.h"

namespace match {
namespace {

// LIGHTS is also the number of hits that charges the button.
constexpr int LIGHTS = 8, ARCS = 4;
constexpr double WIDTH = 2 * GameSprite::CELL, MIDDLE = GameSprite::CELL;

}  // namespace

// Each layer fills the whole square and is held by its middle, so layers lie exactly on each other
// and scale in place. Returns null without a picture, and callers have to check.
rt::Ref<rt::Image> ButtonSprite::part(rt::Container& whole, const std::string& name) const {
  const rt::Ref<rt::Image> image = createImage(name, WIDTH, WIDTH);
  if (!image) return nullptr;
  image->setPivot(MIDDLE, MIDDLE);
  image->setPosition(MIDDLE, MIDDLE);
  whole.addChild(image);
  return image;
}

void ButtonSprite::build() {
  constexpr double GROWN = 1.08;
  // With pivot and position alike, a container keeps its parent's coordinates but scales and turns
  // around the button's middle.
  auto centred = [](rt::Container* parent) {
    const auto container = rt::make<rt::Container>();
    container->setPivot(MIDDLE, MIDDLE);
    container->setPosition(MIDDLE, MIDDLE);
    if (parent) parent->addChild(container);
    return container;
  };
  _whole = centred(nullptr);
  _whole->setScale(GROWN);
  part(*_whole, "button_bg");
  // The order of adding is the order of drawing: the lamps come over the base and under the off
  // and on pictures.
  const rt::Ref<rt::Image> frame = part(*_whole, "button_frame"), pulse = part(*_whole, "button_frame_pulse");
  _base = centred(_whole.get());
  part(*_base, "button_base");
  buildLights();
  _off = part(*_base, "button_off");
  _on = part(*_base, "button_on");
  _glow = part(*_base, "button_on_glow");
  for (const rt::Ref<rt::Image>& hidden : {_on, _glow}) {
    if (hidden) hidden->setAlpha(0);
  }
  _arcs = centred(_whole.get());
  _arcs->setAlpha(0);
  // Between the others; they flash at each hit, and stay once the button is charged.
  _flash = centred(_whole.get());
  _flash->setAlpha(0);
  // A container of its own within _flash: the idle animation gets this one, while light() and
  // activate() fade _flash and kill its tweens.
  const rt::Ref<rt::Container> matchArcs = centred(_flash.get());
  // Pi / 4 is 45 degrees, half of a quarter turn.
  matchArcs->setRotation(std::numbers::pi / ARCS);
  for (const rt::Ref<rt::Container>& arcs : {_arcs, matchArcs})
    for (int i = 0; i < ARCS; ++i) part(*arcs, "button_arc_" + std::to_string(i));
  _hand = createImage("button_hand", 50, 60);
  if (_hand) {
    // By the tip of its finger.
    _hand->setPivot(25, 58);
    _hand->setPosition(MIDDLE, MIDDLE);
    _hand->setVisible(false);
    _whole->addChild(_hand);
  }
  _services.animationFactory->buttonIdle(
      {.s = pulse, .fade = _arcs, .glow = frame, .frames = _arcs, .framesMatch = matchArcs});
  show(_whole);
}

void ButtonSprite::buildLights() {
  constexpr double SIZE = 28, RADIUS = 42.5;
  for (int i = 0; i < LIGHTS; ++i) {
    // Lamp 0 has (0 - 2) * 45 = -90 degrees and sits at the top; lamp 2 is on the right, and so on
    // clockwise.
    const double angle = (i - 2) * 2 * std::numbers::pi / LIGHTS;
    const rt::Ref<rt::Image> light = createImage("button_light", SIZE, SIZE);
    // Stored even when null, so that the index stays the number of the hit.
    _lights.push_back(light);
    if (!light) continue;
    light->setPivot(SIZE / 2, SIZE / 2);
    light->setPosition(MIDDLE + RADIUS * std::cos(angle), MIDDLE + RADIUS * std::sin(angle));
    light->setAlpha(0);
    _base->addChild(light);
  }
}

void ButtonSprite::setSprite() {
  if (textureName().empty()) return;
  if (!_whole) build();
  // If explodeCount goes from 3 to 5, lamps 3 and 4 light up. A call without new hits does
  // nothing, and hits beyond LIGHTS are ignored. build() must have filled _lights before.
  for (const int hits = std::min(model()->explodeCount, LIGHTS); _lit < hits; ++_lit) light(_lit);
}

void ButtonSprite::light(int number) {
  _services.animationFactory->scaleBounce({.s = _base}, 0.07, 0.25);
  if (const rt::Ref<rt::Image>& light = _lights[static_cast<size_t>(number)]) {
    light->setScale(2);
    _services.engine.plain.tween(*light, 0.35).to("alpha", 1).to("scale", 1).ease(rt::Ease::backOut);
  }
  // The last lamp, number 7, skips the short flash, as the arcs are to stay.
  if (number + 1 == LIGHTS) return activate();
  rt::Tweens& tweens = _services.engine.plain;
  // Stops the fading still due from the hit before, which would cut this flash short. The arcs
  // come up in 0.25 s, start to fade at 0.75 s and are gone at 1 s.
  tweens.killTweensOf(*_flash);
  tweens.tween(*_flash, 0.25).to("alpha", 1);
  tweens.tween(*_flash, 0.25).delay(0.75).to("alpha", 0);
}

void ButtonSprite::activate() {
  rt::Tweens& tweens = _services.engine.plain;
  if (_off) tweens.tween(*_off, 0.25).to("alpha", 0);
  if (_on) tweens.tween(*_on, 0.25).to("alpha", 1);
  if (_glow) _services.animationFactory->alphaPulse({.fade = _glow}, 0.75, 0.45);
  // Without this, the delayed fading from the seventh hit could put out the arcs that should stay
  // now.
  tweens.killTweensOf(*_flash);
  tweens.tween(*_flash, 0.1).to("alpha", 1);
  if (!_hand) return;
  _hand->setVisible(true);
  _services.animationFactory->buttonHandIdle({.base = _hand});
}

bool ButtonSprite::showEffect(std::string_view name) {
  // Before setSprite() has built the button there is nothing to press.
  if (name != "press" || !_whole) return false;
  if (_services.view)
    rt::make<ShakeController>(_services.engine.plain, _services.view->container())->shake(0.5, 16, 16, true);
  if (_hand) _hand->setVisible(false);
  if (_glow) _glow->setVisible(false);
  // Shrinks towards the middle, thanks to the pivot that part() sets.
  if (_on) _services.engine.plain.tween(*_on, 0.08).to("scale", 0.88);
  for (const rt::Ref<rt::Image>& light : _lights) {
    if (light) light->setColor(0xEE0200);
  }
  return true;
}

void ButtonTileSprite::setSprite() {
  // Setting the sprite again must not stack a second picture or start a second idle animation.
  if (std::exchange(_isBuilt, true)) return;
  const auto whole = rt::make<rt::Container>(), arcs = rt::make<rt::Container>();
  const auto part = [this](rt::Container& parent, const std::string& name) {
    const rt::Ref<rt::Image> image = createImage("button_tile_" + name, CELL, CELL);
    if (!image) return image;
    image->setPivot(HALF, HALF);
    image->setPosition(HALF, HALF);
    parent.addChild(image);
    return image;
  };
  part(*whole, "bg");
  const rt::Ref<rt::Image> frame = part(*whole, "frame"), pulse = part(*whole, "frame_pulse");
  for (const char* light : {"glow", "glow_edge"}) part(*whole, light);
  for (int i = 0; i < ARCS; ++i) part(*arcs, "arc_" + std::to_string(i));
  arcs->setAlpha(0);
  whole->addChild(arcs);
  show(whole);
  // The arcs start at alpha 0 and are handed to the idle animation, which runs only if both frame
  // pictures exist.
  if (frame && pulse)
    _services.animationFactory->buttonIdle({.s = pulse, .fade = arcs, .glow = frame, .frames = arcs});
}

bool ButtonTileSprite::showEffect(std::string_view name) {
  if (name != "burst") return false;
  burst({ParticleName::smokePS, ParticleName::simple, 1.5, 0.7}, {x(), y()});
  burst({ParticleName::buttonTileExplodePS, ParticleName::simple, 1.5, 0.15}, {x(), y()});
  return true;
}

}  // namespace match
