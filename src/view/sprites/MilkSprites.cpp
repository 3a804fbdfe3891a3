/*
 * Animates milk and the pot it can come from. A new milk sprite starts at scale zero on the
 * neighbouring cell it spread from and slides home while it grows. The pot's spoon swings on
 * "stir", and both sides use STIRRING so that the milk waits for the spoon.
 */
#include "view/sprites/MilkSprites.h"

#include "model/pieces/MilkObject.h"

namespace match {
namespace {

// How the spoon leans; the first is how it rests.
constexpr double LEANS[] = {-0.77, 0, -2.23, -1.58};

}  // namespace

void MilkSprite::onCreated() {
  MatchSprite::onCreated();
  const auto* milk = dynamic_cast<const MilkObject*>(model());
  if (!milk || milk->spawnDirection == Direction::NONE) return;
  constexpr double TIME = 0.5;
  const double delay = milk->fromGenerator ? MilkGeneratorSprite::STIRRING : 0;
  rt::Container& picture = *spriteContainer();
  // Home is read before the picture is moved, as the tween needs it as its target.
  const double home = picture.x(), floor = picture.y();
  picture.setScale(0);
  // The signs differ because stepY counts upwards while y on the stage grows downwards.
  picture.setPosition(home - CELL * stepX(milk->spawnDirection), floor + CELL * stepY(milk->spawnDirection));
  rt::Tweens& tweens = _services.engine.pausable;
  tweens.tween(picture, TIME).delay(delay).to("x", home).to("y", floor).ease(rt::Ease::linear);
  tweens.tween(picture, TIME).delay(delay).to("scale", usualScale()).ease(rt::Ease::backOut);
}

void MilkGeneratorSprite::setSprite() {
  // The spoon marks the pot as built, so later calls keep it and any stirring under way.
  if (_spoon) return;
  const auto pot = rt::make<rt::Container>();
  if (const rt::Ref<rt::Image> picture = createImage("milk_generator_0")) pot->addChild(picture);
  if (const rt::Ref<rt::Texture> spoon = texture("milk_generator_1")) {
    _spoon = rt::make<rt::Image>(spoon);
    _spoon->setPivot(8.75, 26.5);
    _spoon->setPosition(33.83, 31.75);
    _spoon->setRotation(LEANS[0]);
    pot->addChild(_spoon);
  }
  show(pot);
}

bool MilkGeneratorSprite::showEffect(std::string_view name) {
  if (name != "stir" || !_spoon) return false;
  const rt::Ref<rt::Timeline> stirring = _services.engine.pausable.timeline(*_spoon);
  // Four leans of a quarter of STIRRING each, the resting one last, so the next stir starts from
  // rest.
  for (double lean : {LEANS[1], LEANS[2], LEANS[3], LEANS[0]})
    stirring->tween(*_spoon, STIRRING / 4).to("rotation", lean);
  stirring->play();
  return true;
}

}  // namespace match
