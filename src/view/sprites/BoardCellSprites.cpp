#include "view/sprites/BoardCellSprites.h"

#include <algorithm>
#include <iterator>
#include <numbers>

#include "view/effect/BubbleMakerEffect.h"

namespace match {
namespace {

constexpr double QUARTER = std::numbers::pi / 2;

struct Belt {
  std::string_view direction, texture;
  int quarters = 0;
  int mirrorX = 1, mirrorY = 1;
};

// Three pictures do for all ways that a belt can take. The plain bends run against the clock.
constexpr Belt BELTS[] = {
    {"up", "mover_up"},
    {"down", "mover_up", 2},
    {"right", "mover_right"},
    {"left", "mover_right", 2},
    {"up-left", "mover_up_left"},
    {"up-right", "mover_up_left", 1},
    {"down-left", "mover_up_left", -1},
    {"down-right", "mover_up_left", 2},
    {"up-left (CW)", "mover_up_left", -1, -1},
    {"up-right (CW)", "mover_up_left", 0, -1},
    {"down-left (CW)", "mover_up_left", 0, 1, -1},
    {"down-right (CW)", "mover_up_left", 1, -1},
};

}  // namespace

void CollectorSprite::setSprite() {
  const rt::Ref<rt::Image> basket = createImage("collector");
  if (basket) basket->setY(62);
  show(basket);
}

void PortalSprite::setSprite() {
  const bool isInlet = model()->type() == GameObjectType::PORTAL_INLET;
  const rt::Ref<rt::Image> hole = createImage(toText(model()->type()));
  if (hole) hole->setY(isInlet ? CELL : -28);
  show(hole);
}

void ColorChangerSprite::setSprite() {
  const rt::Ref<rt::Image> tile = createImage("color_changer");
  if (tile) tile->setAlpha(0.75);
  show(tile);
}

void ConveyorBeltSprite::setSprite() {
  const std::string& direction = model()->data().text();
  const Belt* belt = std::find_if(std::begin(BELTS), std::end(BELTS),
                                  [&](const Belt& each) { return each.direction == direction; });
  const rt::Ref<rt::Image> picture = belt == std::end(BELTS) ? nullptr : createImage(belt->texture);
  if (picture) {
    picture->setPivot(HALF, HALF);
    picture->setPosition(HALF, HALF);
    picture->setScaleX(belt->mirrorX);
    picture->setScaleY(belt->mirrorY);
    picture->setRotation(belt->quarters * QUARTER);
  }
  show(picture);
}

bool BubbleMakerSprite::showEffect(std::string_view name) {
  if (name != "wrap") return false;
  BubbleMakerEffect::start(_services, *this);
  return true;
}

bool ObjectSpinnerSprite::showEffect(std::string_view name) {
  if (name != "spin") return false;
  spin();
  return true;
}

bool ObjectSpinnerSprite::isCounterClockwise() const {
  return model()->data() == "counter_clockwise";
}

void ObjectSpinnerSprite::setSprite() {
  const rt::Ref<rt::Image> table = createImage("lazy_susan", 2 * CELL, 2 * CELL);
  if (table) {
    table->setPivot(CELL, CELL);
    table->setPosition(CELL, CELL);
    table->setRotation(_angle);
    if (isCounterClockwise()) table->setScaleX(-1);
  }
  show(table);
}

void ObjectSpinnerSprite::spin() {
  if (!model() || spriteContainer()->childCount() == 0) return;
  _angle += isCounterClockwise() ? -QUARTER : QUARTER;
  _services.engine.pausable.tween(*spriteContainer()->childAt(0), 0.2).to("rotation", _angle);
}

}  // namespace match
