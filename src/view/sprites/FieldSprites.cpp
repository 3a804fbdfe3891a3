/*
 * Draws several special pieces, and each class replaces only the steps in which it differs from
 * its base. The gate is composed in its master cell from a stretched door and pictures hung on it.
 * Cake and peso answer effects by name with bursts. The countdown redoes its text only when the
 * number changes, and blinks when few turns are left.
 */
#include "view/sprites/FieldSprites.h"

#include <algorithm>

#include "assets/ParticleName.h"
#include "model/pieces/GateObject.h"
#include "runtime/core/Numbers.h"
#include "runtime/stage/SizedImage.h"
#include "view/effect/LavaCakeDripEffect.h"

namespace match {
namespace {

// Into how many parts its decorations divide a gate.
int decorParts(int cells) {
  // Four to six cells give 4 parts, nine give 8, and seven, eight or more than nine give 6.
  if (cells < 4) return 0;
  if (cells < 7) return 4;
  return cells == 9 ? 8 : 6;
}

}  // namespace

void GateSprite::setSprite() {
  const auto& gate = static_cast<const GateObject&>(*model());
  // The other cells draw nothing, as the master's picture covers them.
  if (!gate.isMaster()) return;
  const double width = CELL * gate.fieldWidth();
  const auto whole = rt::make<rt::Container>();
  if (const rt::Ref<rt::Texture> found = texture("GatesDoor")) {
    // Its posts keep their shape, however wide it is.
    const auto door = rt::make<rt::SlicedImage>(rt::SlicedTexture::three(found, 0.49 * CELL, 0.13 * CELL));
    door->setOwnSize(width, CELL);
    whole->addChild(door);
  }
  // Centres the picture on x and in the height of the cell; one that isn't found is left out.
  auto hang = [&](const std::string& name, double x) {
    const rt::Ref<rt::Texture> found = texture(name);
    if (!found) return;
    const auto picture = rt::make<rt::Image>(found);
    picture->setPosition(x - picture->width() / 2, (CELL - picture->height()) / 2);
    whole->addChild(picture);
  };
  hang("empty_belt", width / 2);
  hang("belt_" + std::to_string(gate.gateNumber()), width / 2);
  // The lock has the middle to itself.
  const int parts = decorParts(gate.fieldWidth());
  for (int i = 1; i < parts; ++i) {
    // Skips the middle border. Four cells make 4 parts, so decorations hang at one and three
    // quarters of the width. With 0 parts the loop doesn't run.
    if (2 * i != parts) hang("gateDecor", width * i / parts);
  }
  show(whole);
}

// Fades the gate out in place of the usual final animation.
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
  // The last burst has three sources, 75 apart, and is larger and longer than the single one.
  for (double aside : isLast ? std::vector<double>{-75, 0, 75} : std::vector<double>{0})
    burst({ParticleName::confettiExplodePS, ParticleName::confetti, isLast ? 1.4 : 1, isLast ? 0.4 : 0.2},
          {centre.x + aside, centre.y});
  if (isLast) LavaCakeDripEffect::start(_services, *this);
  return true;
}

std::string PesoSprite::textureName() const {
  if (!model() || model()->board().isGameBoard()) return MatchSprite::textureName();
  // Off the game board the picture follows the "status" in the data, held between 0 and 2: a 5
  // shows "peso_2".
  return "peso_" + std::to_string(std::clamp(rt::toInt(rt::toNumber(model()->data()["status"])), 0, 2));
}

bool PesoSprite::showEffect(std::string_view name) {
  if (name != "resist") return false;
  burst({ParticleName::circleLightning, ParticleName::circleLightning, 1, 0.3}, {x(), y()});
  return true;
}

void CountdownSprite::setText() {
  constexpr int SOON = 5;
  // Turns below zero read as 0.
  const int left = std::max(model()->turnsLeft(), 0);
  // Stores the new number and compares the old one. Redraws with the same number stop here, so
  // they neither rebuild the text nor start the blinking again.
  if (std::exchange(_shown, left) == left) return;
  setTextWith(std::to_string(left));
  // Relies on setTextWith() having put a text field first in the container.
  auto& number = static_cast<rt::TextField&>(*textContainer()->childAt(0));
  // In the lower right corner, so that the piece is seen.
  number.setFontSize(26);
  number.setHAlign("right");
  number.setVAlign("bottom");
  if (left <= SOON) blink(number);
}

void CountdownSprite::blink(rt::TextField& number) {
  constexpr double TIME = 0.375;
  constexpr uint32_t CALM = 0xFFFFFF, ALARMED = 0xFF4040;
  // Two timelines at once would both set the colour.
  if (_blinking) _blinking->stop();
  _blinking = _services.engine.plain.timeline(number);
  _blinking->call([&number] { number.setColor(ALARMED); }).wait(TIME);
  // Each round ends in the calm colour, so the number isn't left red when the blinking has run
  // out.
  _blinking->call([&number] { number.setColor(CALM); }).wait(TIME);
  _blinking->repeat(2).play();
}

}  // namespace match
