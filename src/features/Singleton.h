#pragma once

#include <functional>
#include <string>
#include <vector>

#include "app/InjectionManager.h"
#include "assets/AssetManager.h"
#include "assets/DynamicEmbeddedAssets.h"
#include "assets/FolderAssetLoader.h"
#include "config/BootstrapConfig.h"
#include "config/BuildConfig.h"
#include "config/ConfigUpdateManager.h"
#include "config/GameSetting.h"
#include "config/LoadConfigCommand.h"
#include "config/SessionFlagsVO.h"
#include "model/GameQuestions.h"
#include "runtime/engine/Engine.h"
#include "ui/OrientationManager.h"
#include "ui/UiKit.h"

namespace match {

class GSAsyncQueue;
class GSUser;
class InitGameServices;
class User;

// Who exists in a running game, made in one order: first what needs nobody, with the services' start;
// `setup`, once they have answered; `init`, when the player goes on to play. Screens and popups reach
// everybody through it; whoever isn't there (yet) is none, and the game goes on without.
class Singleton : public rt::Object {
 public:
  explicit Singleton(rt::Engine& engine, const BuildConfig& build = {});
  ~Singleton() override;
  // The one that there is; throws when there is none.
  static Singleton& instance();

  const BuildConfig& build() const { return _build; }
  rt::EventDispatcher& bus() const { return *_bus; }
  // Waits for the game's services, which have to be handed to it.
  ConfigUpdateManager& configUpdateManager() const { return *_configUpdateManager; }
  AssetManager& assets() const { return *_assets; }
  rt::Engine& engine() const { return _engine; }
  GameQuestions& questions() { return _questions; }
  SessionFlagsVO& sessionFlags() { return _sessionFlags; }
  const BuildConfig& buildConfig() const { return _build; }
  // What the services were started with.
  const rt::Value& gsDescriptor() const;
  // From `setup` on.
  User* user() const { return _user.get(); }
  GSUser* gsUser() const { return _gsUser.get(); }
  GSAsyncQueue* asyncQueue() const { return _asyncQueue.get(); }

  bool gsInited() const { return _gsInited; }
  bool inited() const { return _inited; }
  // Everything that was saved is known, and play begins. Once.
  void init();
  // `ready` comes once all of it and the profile are there, at the earliest in the next frame.
  void load(const std::vector<std::string>& scenes, rt::Object& owner, std::function<void()> ready);
  // All that the player has achieved is on the disk when this returns; false when it couldn't be written.
  bool saveNow();

 private:
  void readSettings();
  void startInterface();
  void startServices();
  void setup();
  void hookServices();
  void onStateChange();
  void onStateRecovered(rt::Event& event);

  rt::Engine& _engine;
  InjectionManager _injectionManager;
  rt::Ref<rt::EventDispatcher> _bus = _injectionManager.getService<rt::EventDispatcher>();
  GameQuestions _questions;
  SessionFlagsVO _sessionFlags;
  BootstrapConfig _embedded;
  // Stays, to bring the texts of another language.
  rt::Ref<LoadConfigCommand> _configs;
  rt::Ref<ConfigUpdateManager> _configUpdateManager;
  BuildConfig _build;
  rt::Ref<InitGameServices> _services;
  GameSetting _setting{_build};
  DynamicEmbeddedAssets _sounds;
  rt::Ref<AssetManager> _assets;
  rt::Ref<FolderAssetLoader> _loader;
  rt::Ref<UiKit> _ui;
  rt::Ref<OrientationManager> _orientation;
  rt::Ref<GSUser> _gsUser;
  rt::Ref<User> _user;
  rt::Ref<GSAsyncQueue> _asyncQueue;
  bool _gsInited = false;
  bool _inited = false;
};

}  // namespace match
