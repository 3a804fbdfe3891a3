/*
 * Shows one door of a floor and reports a press on it. Its states differ only in which layout
 * parts are visible: shut, open with or without the snake, or boarded up. A press goes to the
 * callback given at construction and changes nothing here, so the owner decides whether the door
 * opens and then sets the new look.
 */
#include "features/tower/MysteryTowerDoorElement.h"

#include "runtime/core/Log.h"
#include "runtime/stage/Image.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& MysteryTowerDoorElement::type() {
  using Me = MysteryTowerDoorElement;
  static const rt::Class& type = rt::Class::define<Me>("match.MysteryTowerDoorElement", BaseUiElement::type())
                                     .fields<&Me::_closedDoor, &Me::_openDoor, &Me::_snakeIcon,
                                             &Me::_woodenPlank, &Me::_rewardContainer>();
  return type;
}
RT_CLASS(MysteryTowerDoorElement)
USES_LAYOUT(MysteryTowerDoorElement, "MysteryTowerGameDoor", "door", "glow")

void MysteryTowerDoorElement::onCreated() {
  BaseUiElement::onCreated();
  buildLayout("MysteryTowerGameDoor");
  // Each has a colour of its own, as far as there are colours.
  if (const auto texture = _assetManager.getTexture(rt::join("mystery_tower_door_closed_", _door)))
    dynamic_cast<rt::Image&>(*_layoutSprite->find("door")).setTexture(texture);
  show(false, false, false);
  _closedDoor->on("triggered", *this, [this](rt::Event&) { _picked(_door); });
}

void MysteryTowerDoorElement::show(bool isOpen, bool isBadDoor, bool isBoarded) {
  _closedDoor->setVisible(!isOpen);
  _openDoor->setVisible(isOpen);
  _snakeIcon->setVisible(isBadDoor);
  _woodenPlank->setVisible(isBoarded);
}

void MysteryTowerDoorElement::toggleOpenState(bool isBadDoor) {
  show(true, isBadDoor, false);
  if (!isBadDoor) return;
  // It darts out of the dark.
  const double size = _snakeIcon->scaleX(), place = _snakeIcon->y();
  // Size and place were read first because the tween returns to them: the snake starts at 0.3 of
  // its size and 30 lower. A call while this still runs would take half-grown values for the final
  // ones.
  _snakeIcon->setScale(0.3 * size);
  _snakeIcon->setY(place + 30);
  UiKit::tweens().tween(*_snakeIcon, 0.4).to("scale", size).to("y", place).ease(rt::Ease::backOut);
}

void MysteryTowerDoorElement::beatSnake() {
  dynamic_cast<rt::Image&>(*_snakeIcon).setTexture(_assetManager.getTexture("tower_snake_beaten"));
}

void MysteryTowerDoorElement::onShowPlank() {
  show(false, false, true);
  _closedDoor->setTouchable(false);
  _layoutSprite->find("glow")->setVisible(false);
}

void MysteryTowerDoorElement::nailUp() {
  constexpr double COME_AT = 0.1, COME_IN = 0.2;
  // The final state comes first, so the door is shut and deaf to touches at once; the plank alone
  // is then made transparent and large, to come down after 0.1 s.
  onShowPlank();
  _woodenPlank->setAlpha(0);
  _woodenPlank->setScale(1.5);
  UiKit::tweens()
      .tween(*_woodenPlank, COME_IN)
      .delay(COME_AT)
      .to("alpha", 1)
      .to("scale", 1)
      .ease(rt::Ease::quadIn);
}

rt::Point MysteryTowerDoorElement::snakePlace() const {
  return _snakeIcon->localToGlobal({_snakeIcon->pivotX(), _snakeIcon->pivotY()});
}

rt::Point MysteryTowerDoorElement::rewardPlace() const {
  return _rewardContainer->localToGlobal({0, 0});
}

}  // namespace match
