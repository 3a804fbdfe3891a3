#pragma once

#include "features/tower/DoorPickState.h"

namespace match {

// Whether a snake waits behind the door that the player opens. "badDoor" of the tower's config has the
// chances, in percent. What went before counts too, until the game is started anew.
class DoorChosenState {
 public:
  struct Climber {
    int currentFloor = 1;
    bool hasImmunity = false, isPayer = false;
  };

  DoorChosenState(const rt::Value& config, DoorPickState::Random random);

  bool isBadDoor(const Climber& climber);
  void onFloorChange() { _isFirstAfterSnake = _wasSnakeBefore; }
  void onKeepPlayingPurchased() { ++_purchases; }
  void onQuitGame() { _purchases = 0; }
  // For developers: the next one does.
  void forceSnake() { _isForced = true; }

 private:
  int chanceFor(const Climber& climber);
  double distanceFromGold(int floor) const;

  rt::Value _chances, _goldenFloors;
  DoorPickState::Random _random;
  double _immunityChance;
  int _purchases = 0;
  bool _wasBad = false, _isForced = false;
  // A snake has come since that chance was last counted, and then another floor.
  bool _wasSnakeBefore = false, _isFirstAfterSnake = false;
};

}  // namespace match
