#pragma once

#include <string>

#include "features/start/StartupManager.h"
#include "features/title/LoadingGameScreen.h"

namespace match {

class Singleton;

// The way from the first picture to play: while the title shows how far it is, pictures, services and the
// start-up's steps get ready side by side. When all three are, the title lets the player go on, and the tap
// starts everybody else. From then on it tells the passing of each second.
class Game : public rt::Container {
 public:
  // `level` is played first, whatever the player has reached, and without a tap; "" for the usual way.
  explicit Game(Singleton& singleton, std::string level = {});

  void start();
  // All pictures are there that stay.
  bool loadingGameComplete() const { return _loadingAssetsComplete; }
  bool startupComplete() const {
    return _loadingAssetsComplete && _startupManagerComplete && _gsInitComplete;
  }
  // The player has gone on from the title.
  bool inited() const { return _inited; }

 private:
  void onServicesStarted();
  void showTitle();
  void loadScenes();
  void onProgress(rt::Event& event);
  void onScenesLoaded();
  void runStartup();
  void onStartupComplete();
  void testGate();
  void openTitle();
  void onPlay();
  void chooseLevel();
  void onEnterFrame(rt::Event& event);
  void trackSession();
  void onConnectivity();
  void trackStep(int step);

  Singleton& _singleton;
  const std::string _level;
  rt::Ref<LoadingGameScreen> _loadingScreen;
  rt::Ref<StartupManager> _startupManager;
  rt::Ref<PostStartupManager> _postStartupManager;
  // Towards the next second.
  double _elapsedTime = 0;
  // Quarters of the loading that were told.
  int _milestone = 0;
  std::vector<int> _earlySteps;
  bool _loadingAssetsComplete = false, _startupManagerComplete = false, _gsInitComplete = false;
  bool _configApplied = false, _isOpen = false, _inited = false;
};

}  // namespace match
