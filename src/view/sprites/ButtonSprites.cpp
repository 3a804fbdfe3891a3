#include "view/sprites/ButtonSprites.h"

#include <cmath>
#include <numbers>

#include "assets/ParticleName.h"

namespace match {
namespace {

constexpr int LIGHTS = 8;
constexpr double WIDTH = 2 * GameSprite::CELL, MIDDLE = GameSprite::CELL;

}  // namespace

rt::Ref<rt::Image> ButtonSprite::part(const char* name) const {
  const rt::Ref<rt::Image> image = createImage(name, WIDTH, WIDTH);
  if (!image) return nullptr;
  image->setPivot(MIDDLE, MIDDLE);
  image->setPosition(MIDDLE, MIDDLE);
  _whole->addChild(image);
  return image;
}

void ButtonSprite::build() {
  _whole = rt::make<rt::Container>();
  for (const char* name : {"button_bg", "button_frame", "button_base"}) part(name);
  _off = part("button_off");
  _on = part("button_on");
  _glow = part("button_on_glow");
  for (const rt::Ref<rt::Image>& hidden : {_on, _glow}) {
    if (hidden) hidden->setAlpha(0);
  }
  for (int i = 0; i < LIGHTS; ++i) {
    const double angle = (i - 2) * 2 * std::numbers::pi / LIGHTS;
    const rt::Ref<rt::Image> light = createImage("button_light", 18, 18);
    _lights.push_back(light);
    if (!light) continue;
    light->setPivot(9, 9);
    light->setPosition(MIDDLE + 50 * std::cos(angle), MIDDLE + 50 * std::sin(angle));
    light->setAlpha(0);
    _whole->addChild(light);
  }
  _hand = createImage("button_hand");
  if (_hand) {
    _hand->setPosition(MIDDLE, MIDDLE);
    _hand->setVisible(false);
    _whole->addChild(_hand);
  }
  show(_whole);
}

void ButtonSprite::setSprite() {
  if (textureName().empty()) return;
  if (!_whole) build();
  int lit = 0;
  for (const rt::Ref<rt::Image>& light : _lights) lit += light && light->name() == "lit";
  for (; lit < model()->explodeCount && lit < LIGHTS; ++lit) light(lit);
}

void ButtonSprite::light(int number) {
  const rt::Ref<rt::Image>& light = _lights[static_cast<size_t>(number)];
  if (!light) return;
  light->setName("lit");
  light->setScale(2);
  rt::Tweens& tweens = _services.engine.pausable;
  tweens.tween(*light, 0.35).to("alpha", 1).to("scale", 1).ease(rt::Ease::backOut);
  if (number + 1 == LIGHTS) activate();
}

void ButtonSprite::activate() {
  rt::Tweens& tweens = _services.engine.pausable;
  if (_off) tweens.tween(*_off, 0.25).to("alpha", 0);
  if (_on) tweens.tween(*_on, 0.25).to("alpha", 1);
  if (_glow) {
    const rt::Ref<rt::Timeline> glowing = tweens.timeline(*_glow);
    glowing->tween(*_glow, 0.4).to("alpha", 1);
    glowing->tween(*_glow, 0.4).to("alpha", 0);
    glowing->repeat(-1).play();
  }
  if (!_hand) return;
  _hand->setVisible(true);
  const rt::Ref<rt::Timeline> tapping = tweens.timeline(*_hand);
  tapping->tween(*_hand, 0.5).to("y", MIDDLE + 8).ease(rt::Ease::sineInOut);
  tapping->tween(*_hand, 0.5).to("y", MIDDLE).ease(rt::Ease::sineInOut);
  tapping->repeat(-1).play();
}

bool ButtonSprite::showEffect(std::string_view name) {
  if (name != "press" || !_whole) return false;
  if (_hand) _hand->setVisible(false);
  if (_glow) _glow->setVisible(false);
  rt::Tweens& tweens = _services.engine.pausable;
  if (_on) tweens.tween(*_on, 0.08).to("scale", 0.88);
  for (const rt::Ref<rt::Image>& light : _lights) {
    if (light) light->setColor(0xEE0200);
  }
  return true;
}

bool ButtonTileSprite::showEffect(std::string_view name) {
  if (name != "burst") return false;
  burst({ParticleName::buttonTileExplodePS, ParticleName::simple, 1.5, 0.15}, {x(), y()});
  return true;
}

}  // namespace match
