#pragma once

#include <string_view>

#include "features/screens/BaseUiScreen.h"
#include "features/screens/ScreenID.h"
#include "runtime/controls/ScreenNavigator.h"
#include "runtime/core/Timers.h"

namespace match {

class GameMainScreen;
class PlayLevelPopup;
class Singleton;

// What a screen that shows a map can do besides.
class IMapScreen {
 public:
  virtual ~IMapScreen() = default;
  // Walks on to the next level, and offers it.
  virtual void nextLevel() = 0;
  // That the player has come to; 0 while nothing is shown yet.
  virtual int mapEpisode() const = 0;
  virtual void queuePomoBack() {}
  // Closes what is open on it; false when nothing was.
  virtual bool goBack() { return false; }
};

// Holds the one screen that is shown. Each showing builds it anew: what shall outlive it belongs to a
// manager.
class RootScreen : public rt::Control {
 public:
  explicit RootScreen(Singleton& singleton);

  std::string_view activeScreenID() const { return _navigator->activeScreenID(); }
  rt::Control* activeScreen() const { return _navigator->activeScreen(); }
  GameMainScreen* gameScreen() const;
  IMapScreen* mapScreen() const;
  void clearCurrentScreen() { _navigator->clearScreen(); }

  void beforeStartGame();
  void startGame();
  void outOfLife();
  void showMapScreen();
  // The player has got somewhere else, so the open map is built anew.
  void renewMapScreen();
  void showGrulokSideMap();
  void showEpicFiestaSideMap() { show(ScreenID::EPIC_FIESTA_SCREEN); }
  void showDevMapScreen();
  // Whatever is shown now.
  void goBackToMainMap() { show(ScreenID::MAP_TEST_SCREEN); }
  void nextLevel();
  void dropPomo();

 protected:
  void onCreated() override;
  void onDispose() override;
  bool isSolid() const override { return false; }

 private:
  // Nothing happens when the game doesn't have that screen.
  void show(std::string_view id);
  void offerLevel();

  Singleton& _singleton;
  rt::Ref<rt::ScreenNavigator> _navigator = rt::make<rt::ScreenNavigator>();
  rt::Ref<PlayLevelPopup> _playLevelPopup;
  rt::Timers::Id _offer = 0;
};

}  // namespace match
