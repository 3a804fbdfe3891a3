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
#include "runtime/engine/Engine.h"

namespace match {

// Who exists in a running game, made in one order. Screens and popups reach everybody through it; whoever isn't
// there (yet) is none, and the game goes on without.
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
  // `ready` comes once all of it is there, at the earliest in the next frame.
  void load(const std::vector<std::string>& scenes, rt::Object& owner, std::function<void()> ready);

 private:
  void readSettings();

  rt::Engine& _engine;
  InjectionManager _injectionManager;
  rt::Ref<rt::EventDispatcher> _bus = _injectionManager.getService<rt::EventDispatcher>();
  BootstrapConfig _embedded;
  // Stays, to bring the texts of another language.
  rt::Ref<LoadConfigCommand> _configs;
  rt::Ref<ConfigUpdateManager> _configUpdateManager;
  BuildConfig _build;
  GameSetting _setting{_build};
  DynamicEmbeddedAssets _sounds;
  rt::Ref<AssetManager> _assets;
  rt::Ref<FolderAssetLoader> _loader;
};

}  // namespace match
