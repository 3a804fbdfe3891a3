#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "assets/AssetManager.h"
#include "runtime/core/EventDispatcher.h"
#include "runtime/system/Files.h"

namespace match {

// Loads pictures in scenes: the scene "game" is every file of the app whose name begins with "game-" or
// "game.". Permanent scenes stay, temporary ones only until others are asked for.
//
//   loader.enqueueTemporaryScenes({"background_3", "game_ravell"});
//   loader.loadScenes(*this, [this] { build(); });
//
// Every load, whoever began it, tells of its progress here.
class FolderAssetLoader : public rt::EventDispatcher {
 public:
  // With the part that is done, below 1.
  static constexpr std::string_view ON_PROGRESS = "on progress";
  static constexpr std::string_view COMPLETE = "complete";
  // A load by this name is broken off as soon as something else is asked for.
  static constexpr std::string_view MAP_LOAD_NAME = "map_bg_load";

  using Names = std::vector<std::string>;

  // A std::runtime_error says which folder is missing.
  FolderAssetLoader(const rt::Folder& content, AssetManager& assets);

  // Ends the temporary scenes that aren't named, unless `preventUnload` is set. True when there is something
  // to load.
  bool enqueueTemporaryScenes(const Names& scenes, bool preventUnload = false,
                              std::string_view loadName = "default");
  void enqueuePermanentScenes(const Names& scenes) { enqueueScenes(scenes, _permanent); }
  void enqueueFonts();
  // Whatever is queued by now. `loaded` comes at once when that is nothing, and not at all when its owner has
  // gone or the load was broken off.
  void loadScenes(rt::Object& owner, std::function<void()> loaded);

  // Whether it was asked for and is there, or on its way.
  bool sceneExists(std::string_view scene) const;
  // Whether the app has such a scene.
  bool hasScene(std::string_view scene) const { return !filesOf(scene).empty(); }
  // Ends its pictures, also those that are still on their way.
  void unloadTemporaryScene(std::string_view scene);

  // How many pixels of a file make a unit of the stage, as its name says: "map-s2.png" 1, "sky-x2.jpg" 4,
  // others 2.
  static double getTextureScale(std::string_view fileName);

 private:
  // By scene, the names of its files in the asset manager.
  using Scenes = std::map<std::string, Names, std::less<>>;

  bool enqueueScenes(const Names& scenes, Scenes& container);
  Names filesOf(std::string_view scene) const;
  void unloadUnusedScenes(const Names& keep);
  void settle(const Names& scenes);

  AssetManager& _assets;
  // Where each file lies.
  std::map<std::string, std::string, std::less<>> _files;
  Scenes _permanent, _temporary;
  // Asked for since the last load began.
  Names _fresh;
  std::string _lastLoadName;
  bool _hasFonts = false;
};

}  // namespace match
