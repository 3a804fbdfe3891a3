/*
 * Draws one floor in the outside view of the tower. What depends on the floor's number, such as
 * its picture, medal and prize, is set once at creation; what depends on where Solenne stands is
 * set by onFloorChange(), which has to be called on the floors whenever she moves.
 */
#include "features/tower/MysteryTowerFloorElement.h"

#include "app/display/DisplayUtils.h"
#include "features/tower/MysteryTowerManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& MysteryTowerFloorElement::type() {
  using Me = MysteryTowerFloorElement;
  static const rt::Class& type =
      rt::Class::define<Me>("match.MysteryTowerFloorElement", BaseUiElement::type())
          .fields<&Me::_goldenFloor, &Me::_baseFloor, &Me::_regularFloor, &Me::_lastFloor,
                  &Me::_instantReward, &Me::_everLastMedal, &Me::_instantRewardContainer, &Me::_solenneSprite,
                  &Me::_floorNumber>();
  return type;
}
RT_CLASS(MysteryTowerFloorElement)
USES_LAYOUT(MysteryTowerFloorElement, "MysteryTowerFloorElement")

void MysteryTowerFloorElement::onCreated() {
  BaseUiElement::onCreated();
  buildLayout("MysteryTowerFloorElement");
  // The conditions below shut each other out, so just one picture shows: golden goes before all,
  // then come floor 1, the top and the rest.
  const bool isGolden = !_tower.goldenFloor(_floor).isAbsent(), isTop = _floor == _tower.maxFloorAmount();
  _goldenFloor->setVisible(isGolden);
  _baseFloor->setVisible(!isGolden && _floor == 1);
  _lastFloor->setVisible(!isGolden && isTop && _floor > 1);
  _regularFloor->setVisible(!isGolden && !isTop && _floor > 1);
  if (_floor % 2 == 0) _regularFloor->setTexture(_assetManager.getTexture("mystery_tower_without_windows"));
  _floorNumber->setText(std::to_string(_floor));
  _everLastMedal->setVisible(_tower.isImmunityFloor(_floor));
  const rt::Value& reward = isTop ? _tower.finalFloorReward() : _tower.goldenFloor(_floor)["reward"];
  const auto picture = _assetManager.getTexture(reward["rewardAsset"].text());
  if (picture) DisplayUtils::showInBox(_instantReward->width(), *_instantReward, picture);
  _instantReward->setVisible(static_cast<bool>(picture));
  onFloorChange();
}

void MysteryTowerFloorElement::onFloorChange() {
  const int now = _tower.currentFloor();
  _solenneSprite->setVisible(_floor == now);
  // With Solenne on floor 5 the prizes from 6 upwards remain; the top one stays even once she has
  // reached it.
  _instantRewardContainer->setVisible(_floor > now || _floor == _tower.maxFloorAmount());
}

}  // namespace match
