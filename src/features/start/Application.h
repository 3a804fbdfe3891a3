#pragma once

#include <memory>
#include <string>

#include "features/Singleton.h"
#include "features/start/Game.h"
#include "features/start/NetStatusMonitor.h"
#include "features/tracking/CrashMapper.h"
#include "runtime/core/Failure.h"
#include "ui/popup/ConfirmQuitGamePopUp.h"

namespace match {

// The app around the game: its first picture, the player's leaving and coming back, the back key, the
// network, and errors that nobody had expected.
class Application : public rt::Object {
 public:
  struct Options {
    BuildConfig build = {};
    // Played at once, without the title; see Game.
    std::string level = {};
    int seed = 0;
  };
  // What can't be played without raises an error that names it.
  Application(rt::Engine& engine, const Options& options);
  ~Application() override;

  Singleton& singleton() const { return *_singleton; }
  Game& game() const { return *_game; }

 private:
  void showSplash();
  void keepCover();
  void listen();
  void onActivate();
  void onDeactivate();
  void onExiting();
  void onKeyDown(rt::Event& event);
  void goBack();
  void setSounds(bool areHeard);
  void keepSpeakerOpen();
  void onError(const rt::Failure& failure);

  rt::Engine& _engine;
  rt::Ref<rt::Image> _splash;
  // The same picture covers the way into a level, where nobody wants to wait for it.
  rt::Ref<rt::Texture> _cover;
  std::unique_ptr<Singleton> _singleton;
  rt::Ref<Game> _game;
  rt::Ref<NetStatusMonitor> _network;
  rt::Ref<ConfirmQuitGamePopUp> _confirmQuitGamePopUp;
  // Errors that were reported in this run.
  CrashMapper _reported;
  rt::Timers::Id _backgroundExit = 0;
};

}  // namespace match
