#pragma once

#include <vector>

#include "features/tower/MysteryTowerDoorElement.h"
#include "features/tower/MysteryTowerFloorElement.h"
#include "features/tower/MysteryTowerPopup.h"
#include "features/tower/MysteryTowerTutorial.h"

namespace match {

// A climb: the tower from outside, what was found so far, and the doors of the floor. It can be built at any
// moment and shows how things stand; what moves on the way there belongs to what is built, and ends with it.
// It stays when the game closes all others: a climb isn't to be lost by that.
class MysteryTowerGameScreen final : public MysteryTowerPopup {
 public:
  MysteryTowerGameScreen();
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  using MysteryTowerPopup::displayAsScreen;

 protected:
  void init(bool refresh) override;
  void centerPopUp() override;
  double baseScale() const override;
  void onExit() override;
  void onStartGame() override {}
  void onClosePopups() override {}
  void onDisplayPopUpTweenComplete(const Callback& actionCallback) override;

 private:
  using Call = std::function<void()>;

  // ## How things stand
  void fitToStage();
  void listenToButtons();
  void buildFloors();
  void buildDoors();
  void showPool(const rt::Value& pool);
  void showFloor();
  enum class Mood { CALM, GLAD, SCARED };
  void showSolenne(Mood mood);
  void showMedal();
  void showChoice();
  void showExit(bool isShown);
  void setAutoplay(bool isOn);

  // ## What happens
  void free();
  void onDoorPick(int door);
  void onReward(int door, const rt::Value& reward, bool isGolden);
  void climb();
  void run(int step);
  void land();
  void scrollToFloor(double seconds);
  void giveFloorReward();
  void grabMedal();
  void endOne();
  void onSnake(bool isBeaten);
  void onKeepPlayingPurchased();
  void onKeepPlayingUsed();
  void onKeepPlayingPressed();
  void verifyAutoplayActive();
  void playLastScene();
  void glowAndExplode(Call then);
  // A prize flies to its place among the others, which are those of `pool` then.
  void flyToPool(const rt::Value& reward, const rt::Value& pool, rt::Point start, double scale, Call then);
  rt::Point placeInPool(const std::string& name, const rt::Value& pool, rt::Point middle) const;
  void hop();
  // The doors of a floor fall into their places.
  void dropDoors();

  // Later, if this is still what is seen then.
  void later(double seconds, Call call);

  rt::Ref<MysteryTowerTutorial> _tutorial;  // none once all was seen
  std::vector<rt::Ref<MysteryTowerDoorElement>> _doors;
  std::vector<rt::Ref<MysteryTowerFloorElement>> _floors;
  bool _transitionOn = false, _autoplayEnabled = false, _showAutoplay = false;
  // What still has to end before a door can be opened.
  int _goingOn = 0;
  // The door of the last snake: autoplay keeps away from it.
  int _badDoorNumberOfDoorPicked = 0;

  rt::Ref<rt::ScrollContainer> _towerScrollContainer, _rewardPoolContainer;
  rt::Ref<rt::Container> _poolPart, _room, _doorsContainer, _loadingFloor, _solenneAnimation, _solenneSprite,
      _lastFloor, _pomoCostumeReward, _bottomButtons, _keepPlayingPrice, _exitHelp, _FTUE;
  rt::Ref<rt::DisplayObject> _sky, _defaultBg, _goldenBg, _immunityMedal, _medalGlow, _bonusDetonatorRaysPS,
      _whiteExplosion, _solenneSuccess, _solenneSmiling, _livingSnake1, _livingSnake2, _deadSnake1,
      _deadSnake2, _snakeRewardsTrapped1, _snakeRewardsTrapped2, _handBottomButtons, _blueBgFTUE;
  rt::Ref<rt::DisplayObject> _helpButton, _greenButton, _redButton, _autoplayButton, _autoplayPlay,
      _autoplayPause;
  rt::Ref<rt::TextField> _keepPlayingAmount, _keepPlayingFreeText, _floorTitle;
};

}  // namespace match
