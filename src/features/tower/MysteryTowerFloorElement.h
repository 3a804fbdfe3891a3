#pragma once

#include "runtime/stage/Image.h"
#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"

namespace match {

class MysteryTowerManager;

// A floor of the tower as it's seen from outside.
class MysteryTowerFloorElement final : public BaseUiElement {
 public:
  MysteryTowerFloorElement(const MysteryTowerManager& tower, int floor) : _tower(tower), _floor(floor) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // Solenne is here, or isn't; what she was given on her way is gone.
  void onFloorChange();

 protected:
  void onCreated() override;

 private:
  const MysteryTowerManager& _tower;
  const int _floor;
  rt::Ref<rt::Image> _goldenFloor, _baseFloor, _regularFloor, _lastFloor, _instantReward, _everLastMedal;
  rt::Ref<rt::Container> _instantRewardContainer;
  rt::Ref<rt::DisplayObject> _solenneSprite;
  rt::Ref<rt::TextField> _floorNumber;
};

}  // namespace match
