#pragma once

#include <functional>

#include "ui/BaseUiElement.h"

namespace match {

// One of the doors of a floor, by its place from 0 on.
class MysteryTowerDoorElement final : public BaseUiElement {
 public:
  using Picked = std::function<void(int door)>;

  MysteryTowerDoorElement(int door, Picked picked) : _door(door), _picked(std::move(picked)) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void toggleOpenState(bool isBadDoor);
  void beatSnake();
  // Nobody opens it any more.
  void onShowPlank();
  // The same before the player's eyes.
  void nailUp();
  // On the stage.
  rt::Point snakePlace() const;
  rt::Point rewardPlace() const;

 protected:
  void onCreated() override;

 private:
  void show(bool isOpen, bool isBadDoor, bool isBoarded);

  const int _door;
  const Picked _picked;
  rt::Ref<rt::DisplayObject> _closedDoor, _openDoor, _snakeIcon, _woodenPlank;
  rt::Ref<rt::Container> _rewardContainer;
};

}  // namespace match
