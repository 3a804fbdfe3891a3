/*
 * Adds up a chance in percent from the config and the climb so far, then draws against it.
 * isBadDoor() changes the history that it reads, so it is meant for one call per opened door, with
 * onFloorChange() between floors.
 */
#include "features/tower/DoorChosenState.h"

#include <algorithm>
#include <utility>

namespace match {

DoorChosenState::DoorChosenState(const rt::Value& config, DoorPickState::Random random)
    : _chances(config["badDoor"]),
      _goldenFloors(config["goldenFloors"]),
      _random(std::move(random)),
      _immunityChance(_chances["isImmunityFloorChance"].number()) {}

bool DoorChosenState::isBadDoor(const Climber& climber) {
  // Has to come before the draw, since it still reads _wasBad of the door before.
  const int chance = chanceFor(climber);
  _wasBad = static_cast<int>(_random() * 100) <= chance;
  // The exchange stands first, so a forced snake is used up even when the draw was bad as well.
  const bool isBad = std::exchange(_isForced, false) || _wasBad;
  _wasSnakeBefore = _wasSnakeBefore || isBad;
  return isBad;
}

// Luck runs out above a golden floor, until the next one.
double DoorChosenState::distanceFromGold(int floor) const {
  // With gold on 3 and 6, floor 8 gives 2 and floor 6 gives 3.
  int highest = 0;
  for (const auto& [number, golden] : _goldenFloors.members()) {
    const int below = golden["floorNumber"].integer();
    if (below < floor) highest = std::max(highest, below);
  }
  return highest > 0 ? floor - highest : 0;
}

int DoorChosenState::chanceFor(const Climber& climber) {
  int total = 0;
  // Fractions are dropped at each step: 10.6 and then 0.6 make 10.
  const auto add = [&total](double points) { total = static_cast<int>(total + points); };
  add(_chances["baseChance"].number());
  if (climber.hasImmunity) {
    add(_immunityChance);
    // Raised after use, so the first immune door has the plain chance.
    _immunityChance += _chances["isImmunityFloorChanceAugment"].number();
  }
  add(static_cast<int>(distanceFromGold(climber.currentFloor) * _chances["afterGoldenFloorChance"].number()));
  if (climber.isPayer) add(_chances["isPayerChance"].number());
  if (_wasBad) add(_chances["alreadyLostChance"].number());
  if (std::exchange(_isFirstAfterSnake, false)) {
    _wasSnakeBefore = false;
    add(_chances["alreadyLostNextFloorChance"].number());
  }
  add(_chances["keepPlayingChance"].number() * _purchases);
  return total;
}

}  // namespace match
