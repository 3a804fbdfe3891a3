/*
 * The constructor indexes the files of two folders by their bare names, and a scene is found there
 * by the beginning of those names. Asking for a scene lists it at once and queues its files with
 * the asset manager, so `sceneExists` is true before anything has been read. `loadScenes` starts
 * the queue and takes along `_fresh`, the scenes asked for since the last start. When the load
 * ends, `settle` compares the lists with what the asset manager really holds.
 */
#include "assets/FolderAssetLoader.h"

#include <algorithm>
#include <memory>
#include <stdexcept>

#include "assets/FileLoader.h"
#include "assets/RestingPictures.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

constexpr std::string_view FONTS_SCENE = "fonts";
constexpr std::string_view fonts[] = {"Headline_Size46_StrokeB75750F",
                                      "Headline_Size55_StrokeGray",
                                      "headline",
                                      "Digits_Size42_ColorWhite_StrokeBlue_FixedWidth",
                                      "Digits_Size42_ColorWhite_StrokeBrown_FixedWidth_Map",
                                      "Digits_Size42_ColorWhite_StrokeBrown_FixedWidth",
                                      "SF_Pro_Semibold",
                                      "Caption_Size46_Color84253F"};

std::string withoutExtension(std::string_view fileName) {
  // Cut at the first dot, so "game-1.png" and "game-1.xml" share the name "game-1".
  return std::string(fileName.substr(0, fileName.find('.')));
}

bool contains(const FolderAssetLoader::Names& names, std::string_view name) {
  return std::find(names.begin(), names.end(), name) != names.end();
}

// A call that is dropped when its owner ends.
struct Waiting : rt::Tie {
  Waiting(rt::Object& owner, std::function<void()> given) : call(std::move(given)) { tieTo(owner); }
  void ownerEnded() override { call = nullptr; }
  std::function<void()> call;
};

}  // namespace

FolderAssetLoader::FolderAssetLoader(const rt::Folder& content, AssetManager& assets) : _assets(assets) {
  for (const std::string folder : {"spritesheets/", "fonts/"}) {
    if (!content.exists(folder))
      throw std::runtime_error("Path is not a directory or does not exist: " + content.path() + '/' + folder);
    for (const std::string& file : content.list(folder)) {
      if (!file.ends_with('/')) _files[file] = folder + file;
    }
  }
}

bool FolderAssetLoader::enqueueTemporaryScenes(const Names& scenes, bool preventUnload,
                                               std::string_view loadName) {
  if (!preventUnload) unloadUnusedScenes(scenes);
  // Has to come before the new files are queued, or they would be purged as well.
  if (_lastLoadName == MAP_LOAD_NAME && loadName != MAP_LOAD_NAME) _assets.purgeQueue();
  _lastLoadName = loadName;
  return enqueueScenes(scenes, _temporary);
}

void FolderAssetLoader::enqueueFonts() {
  if (std::exchange(_hasFonts, true)) return;
  enqueuePermanentScenes({std::string(FONTS_SCENE)});
  for (const std::string_view font : fonts) {
    // The character after the name has to be '-' or '.', so the font that ends in "_FixedWidth"
    // doesn't take the files of the one that ends in "_FixedWidth_Map".
    for (const std::string& file : filesOf(font))
      _assets.enqueueWithName(_files[file], withoutExtension(file));
  }
}

void FolderAssetLoader::loadScenes(rt::Object& owner, std::function<void()> loaded) {
  // The queue's callback holds the loader only weakly, so a load under way doesn't keep it alive.
  // The caller's function sits in a `Waiting`, which can be emptied while the load goes on.
  _assets.loadQueue([self = rt::Weak<FolderAssetLoader>(this), scenes = std::exchange(_fresh, {}),
                     waiting = std::make_shared<Waiting>(owner, std::move(loaded))](double done) {
    // Keeps the loader alive through the events and the call below, whose receivers may let go of
    // it.
    const rt::Ref<FolderAssetLoader> loader(self.get());
    if (!loader) return;
    if (done < 1) return loader->dispatchEventWith(ON_PROGRESS, false, done);
    // Before the events, so that whoever hears of the end and asks `sceneExists` gets the settled
    // answer.
    loader->settle(scenes);
    loader->dispatchEventWith(COMPLETE, false, 1);
    if (const auto call = std::exchange(waiting->call, nullptr)) call();
  });
}

bool FolderAssetLoader::sceneExists(std::string_view scene) const {
  return _permanent.find(scene) != _permanent.end() || _temporary.find(scene) != _temporary.end();
}

void FolderAssetLoader::unloadTemporaryScene(std::string_view scene) {
  const auto found = _temporary.find(scene);
  if (found == _temporary.end()) return;
  for (const std::string& name : found->second) _assets.removeTextureAtlas(name);
  _temporary.erase(found);
}

double FolderAssetLoader::getTextureScale(std::string_view fileName) {
  if (!FileLoader::isPicture(fileName)) return AssetManager::scaleFactor;
  double scale = 1;
  const std::string name = withoutExtension(fileName);
  const size_t dash = name.find('-');
  if (dash != std::string::npos) {
    // The part between the first dash and the next, or the end: "map-s2" gives "s2" and a scale of
    // 1 / 2, "sky-x2" gives "x2" and 2. Other parts leave it at 1.
    const std::string tag = name.substr(dash + 1, name.find('-', dash + 1) - dash - 1);
    // An empty part is caught first, because `substr(1)` throws on it.
    const double number = tag.empty() ? 0 : rt::wholeNumber(std::string_view(tag).substr(1)).value_or(0);
    if (tag.starts_with('s') && number > 0) scale = 1 / number;
    if (tag.starts_with('x') && number > 0) scale = number;
  }
  return scale / AssetManager::scaleFactor;
}

bool FolderAssetLoader::enqueueScenes(const Names& scenes, Scenes& container) {
  bool isNew = false;
  for (const std::string& scene : scenes) {
    // A scene in either list is skipped, so a permanent one is never queued again as a temporary
    // one.
    if (sceneExists(scene)) continue;
    isNew = true;
    _fresh.push_back(scene);
    if (&container == &_permanent) _assets.restingPictures().keep({scene});
    Names& names = container[scene];
    for (const std::string& file : filesOf(scene)) {
      names.push_back(withoutExtension(file));
      _assets.enqueueWithName(_files[file], names.back(), getTextureScale(file));
    }
  }
  return isNew;
}

FolderAssetLoader::Names FolderAssetLoader::filesOf(std::string_view scene) const {
  Names files;
  // The map is sorted, so names with the same beginning lie side by side and the walk can stop at
  // the first that differs. For "game" it takes "game-1.png" and "game.png" but passes over
  // "game_banner.png".
  for (auto at = _files.lower_bound(scene); at != _files.end() && at->first.starts_with(scene); ++at) {
    const char next = at->first.size() > scene.size() ? at->first[scene.size()] : '\0';
    if (next == '-' || next == '.') files.push_back(at->first);
  }
  return files;
}

void FolderAssetLoader::unloadUnusedScenes(const Names& keep) {
  for (auto scene = _temporary.begin(); scene != _temporary.end();) {
    if (contains(keep, scene->first)) {
      ++scene;
      continue;
    }
    for (const std::string& name : scene->second) _assets.removeTextureAtlas(name);
    scene = _temporary.erase(scene);
  }
}

// At the end of a load, for the scenes that it was to bring.
void FolderAssetLoader::settle(const Names& scenes) {
  for (const std::string& name : scenes) {
    // Nobody wants it any more.
    if (!sceneExists(name)) {
      // The scene's list of names went when it was unloaded, so they are worked out again from the
      // files.
      for (const std::string& file : filesOf(name)) _assets.removeTextureAtlas(withoutExtension(file));
    }
    // Map pictures are dropped when a level begins, and files can be damaged: it may be asked for again.
    const auto scene = _temporary.find(name);
    // A scene without files stays listed; there is nothing of it to load again.
    if (scene == _temporary.end() || scene->second.empty()) continue;
    // A single name that is held keeps the scene. With none, it is taken off the list, and the
    // next request queues its files again.
    if (std::none_of(scene->second.begin(), scene->second.end(),
                     [this](const std::string& file) { return _assets.holds(file); }))
      _temporary.erase(scene);
  }
}

}  // namespace match
