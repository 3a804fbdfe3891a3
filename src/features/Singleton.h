#pragma once

#include <functional>
#include <string>
#include <vector>

#include "assets/AssetManager.h"
#include "assets/DynamicEmbeddedAssets.h"
#include "assets/FolderAssetLoader.h"
#include "config/BootstrapConfig.h"
#include "config/BuildConfig.h"
#include "config/GameSetting.h"
#include "config/LoadConfigCommand.h"
#include "runtime/engine/Engine.h"

namespace match {

// Who exists in a running game, made in one order. Screens and popups reach everybody through it; whoever isn't
// there (yet) is none, and the game goes on without.
class Singleton : public rt::Object {
 public:
  explicit Singleton(rt::Engine& engine);
  ~Singleton() override;
  // The one that there is; throws when there is none.
  static Singleton& instance();

  rt::EventDispatcher& bus() const { return *_bus; }
  AssetManager& assets() const { return *_assets; }
  rt::Engine& engine() const { return _engine; }
  // `ready` comes once all of it is there, at the earliest in the next frame.
  void load(const std::vector<std::string>& scenes, rt::Object& owner, std::function<void()> ready);

 private:
  void readSettings();

  rt::Engine& _engine;
  rt::Ref<rt::EventDispatcher> _bus = rt::make<rt::EventDispatcher>();
  BootstrapConfig _embedded;
  // Stays, to bring the texts of another language.
  rt::Ref<LoadConfigCommand> _configs;
  BuildConfig _build;
  GameSetting _setting{_build};
  DynamicEmbeddedAssets _sounds;
  rt::Ref<AssetManager> _assets;
  rt::Ref<FolderAssetLoader> _loader;
};

}  // namespace match
