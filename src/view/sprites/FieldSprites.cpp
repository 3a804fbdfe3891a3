#include "view/sprites/FieldSprites.h"

#include <algorithm>

#include "assets/ParticleName.h"
#include "model/pieces/GateObject.h"
#include "view/effect/LavaCakeDripEffect.h"

namespace match {

void GateSprite::setSprite() {
  const auto& gate = static_cast<const GateObject&>(*model());
  if (!gate.isMaster()) return;
  const double width = CELL * gate.fieldWidth();
  const auto whole = rt::make<rt::Container>();
  for (int i = 0; i < gate.fieldWidth(); i += 2) {
    const double part = std::min(2 * CELL, width - i * CELL);
    if (const rt::Ref<rt::Image> door = createImage("GatesDoor", part, CELL)) {
      door->setX(i * CELL);
      whole->addChild(door);
    }
  }
  for (const std::string& name : {std::string("empty_belt"), "belt_" + std::to_string(gate.gateNumber())}) {
    const rt::Ref<rt::Texture> found = texture(name);
    if (!found) continue;
    const auto sign = rt::make<rt::Image>(found);
    sign->setPosition((width - sign->width()) / 2, 0);
    whole->addChild(sign);
  }
  show(whole);
}

void GateSprite::finalExplodeAnimation() {
  cleanUp();
  const rt::Ref<Animation> fading = Animation::create(AnimationType::ALPHA);
  fading->alpha = 0;
  setAnimation(fading);
}

bool LavaCakeSprite::showEffect(std::string_view name) {
  const bool isLast = name == "burst";
  if (!isLast && name != "confetti") return false;
  const rt::Point centre = {x() + HALF, y() + HALF};
  for (double aside : isLast ? std::vector<double>{-75, 0, 75} : std::vector<double>{0})
    burst({ParticleName::confettiExplodePS, ParticleName::confetti, isLast ? 1.4 : 1, isLast ? 0.4 : 0.2},
          {centre.x + aside, centre.y});
  if (isLast) LavaCakeDripEffect::start(_services, *this);
  return true;
}

bool KeySprite::showEffect(std::string_view name) {
  if (name != "fly") return false;
  burst({ParticleName::keyFlyPS, ParticleName::keyFlyPS, 1, 0.3}, {x(), y()});
  return true;
}

bool PesoSprite::showEffect(std::string_view name) {
  if (name != "resist") return false;
  burst({ParticleName::circleLightning, ParticleName::circleLightning, 1, 0.3}, {x(), y()});
  return true;
}

void CountdownSprite::setText() {
  constexpr int SOON = 5;
  const int left = model()->turnsLeft();
  setTextWith(std::to_string(std::max(left, 0)));
  if (left > SOON || !textContainer()) return;
  rt::DisplayObject& number = *textContainer()->childAt(0);
  const rt::Ref<rt::Timeline> blinking = _services.engine.plain.timeline(number);
  blinking->tween(number, 0.3).to("alpha", 0.3);
  blinking->tween(number, 0.3).to("alpha", 1);
  blinking->repeat(2).play();
}

}  // namespace match
