/*
 * Draws a wheel of blades, of which as many glow as hits were taken. The first setSprite builds it
 * through the base class; later ones only swap the blades when the hit count has changed. The idle
 * motion runs on _wheel and the push on _blades inside it, so neither disturbs the other.
 */
#include "view/sprites/PinwheelSprite.h"

#include <algorithm>
#include <numbers>

#include "model/level/TextureName.h"

namespace match {
namespace {

// Pivot and position are both the middle of the cell, so contents keep their cell coordinates but
// turn about the centre.
rt::Ref<rt::Container> centred() {
  const auto container = rt::make<rt::Container>();
  container->setPivot(GameSprite::HALF, GameSprite::HALF);
  container->setPosition(GameSprite::HALF, GameSprite::HALF);
  return container;
}

}  // namespace

rt::Ref<rt::DisplayObject> PinwheelSprite::createDisplayObjectByName(std::string_view) {
  _wheel = centred();
  _lit = model()->explodeCount;
  _blades = createBlades(_lit);
  _wheel->addChild(_blades);
  _services.animationFactory->pinwheelIdle({.base = _wheel});
  const auto whole = rt::make<rt::Container>();
  whole->addChild(_wheel);
  // Its light alone would leave red and orange alike. The sweet stands still, so that its shape is known.
  constexpr double SIZE = 25;
  const bool isColored = isCertainColor(model()->color());
  const TextureName sweet{GameObjectType::MATCH_OBJECT, model()->color()};
  if (const rt::Ref<rt::Image> mark = isColored ? createImage(sweet.get(), SIZE, SIZE) : nullptr) {
    mark->setPosition(HALF - SIZE / 2, HALF - SIZE / 2);
    whole->addChild(mark);
  }
  return whole;
}

rt::Ref<rt::Container> PinwheelSprite::createBlades(int lit) const {
  const rt::Ref<rt::Container> picture = centred();
  const int count = model()->explodeNum;
  auto add = [&](const std::string& name) {
    const rt::Ref<rt::Image> part = createImage(name);
    if (!part) return part;
    part->setPivot(HALF, HALF);
    part->setPosition(HALF, HALF);
    picture->addChild(part);
    return part;
  };
  for (int i = 0; i < count; ++i) {
    const rt::Ref<rt::Image> blade =
        add("pinwheel_" + std::to_string(count) + (i < lit ? "_blade_glow" : "_blade"));
    // Blades are spread evenly over a full turn: with four, blade 1 is turned by pi / 2 and blade
    // 2 by pi.
    if (blade) blade->setRotation(2 * std::numbers::pi * i / count);
  }
  add("pinwheel_base");
  const rt::Ref<rt::Image> glow = add("pinwheel_base_glow");
  if (glow && isCertainColor(model()->color())) glow->setColor(name2Color(model()->color()));
  return picture;
}

void PinwheelSprite::setSprite() {
  // Going through the base class again would replace the wheel and start its idle motion anew.
  if (!_wheel) return MatchSprite::setSprite();
  if (model()->explodeCount != _lit) addBlade();
}

// Over the wheel as it was appears the wheel as it is now.
void PinwheelSprite::addBlade() {
  // Held to the number of blades, so surplus hits can't ask for more.
  _lit = std::min(model()->explodeCount, model()->explodeNum);
  // One that is still being pushed has had its turn.
  if (_blades) _blades->removeFromParent(true);
  _blades = centred();
  // After the third hit of four, the lower wheel has two glowing blades and the upper one three.
  const rt::Ref<rt::Container> before = createBlades(std::max(_lit - 1, 0)), now = createBlades(_lit);
  _blades->addChild(before);
  _blades->addChild(now);
  _wheel->addChild(_blades);
  // The callback holds its own reference to the lower wheel, which therefore outlives a removal of
  // _blades by a later hit.
  _services.animationFactory->pinwheelAddFanBlade(
      {.base = _blades, .top = now, .bottom = before, .callback = [before] { before->setVisible(false); }});
}

void PinwheelSprite::finalExplodeAnimation() {
  cleanUp();
  // The last hit lights its blade here, before the whole sprite spins away. A wheel that was never
  // built is passed over.
  if (_wheel && model()) addBlade();
  const rt::Ref<Animation> vanishing = Animation::create(AnimationType::SPIN_DISAPPEAR);
  vanishing->duration = 0.5;
  vanishing->scale = 1.5;
  vanishing->rotation = -5;
  setAnimation(vanishing);
}

}  // namespace match
