#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/EventDispatcher.h"
#include "runtime/core/Timers.h"
#include "runtime/core/Xml.h"
#include "runtime/render/Texture.h"
#include "runtime/system/Files.h"

namespace rt {
class SoundClip;
class TextureAtlas;
}  // namespace rt

namespace match {

class FileLoader;
class RestingPictures;
struct LoadedFile;

// The one store of pictures and other files that were loaded, each found by its name; upper and lower case
// are the same. Files wait in a queue until somebody starts a load. Several loads may run side by side, each
// with its own files; they are read while the game goes on.
//
// Textures belong to the manager: it alone ends them, and sprites that still show an ended one show nothing.
// When the graphics card has lost everything it loads them again and then sends "texturesRestored", for those
// who drew something of their own with them.
class AssetManager : public rt::EventDispatcher {
 public:
  static constexpr std::string_view TEXTURES_RESTORED = "texturesRestored";
  // Pixels in a unit of the stage, where a file's name doesn't say (see FolderAssetLoader).
  static constexpr double scaleFactor = 0.5;
  // The file with the settings of all emitters is kept apart.
  static constexpr std::string_view PARTICLES = "megapex";

  // 0 to 1, and 1 only once: when all is there.
  using Progress = std::function<void(double)>;

  // `bus` tells when a level starts or the bandits' map is shown: pictures of the map aren't wanted any more
  // then.
  AssetManager(const rt::Folder& content, rt::Timers& timers, rt::EventDispatcher& bus);
  ~AssetManager() override;

  // ## Looking up. None, or an absent value, for a name that isn't there.
  // A texture of its own comes before a picture of that name in an atlas.
  rt::Ref<rt::Texture> getTexture(std::string_view name) const;
  // The frames of an animation: all whose names begin so, sorted as text.
  std::vector<rt::Ref<rt::Texture>> getTextures(std::string_view prefix = {}) const;
  std::vector<std::string> getTextureNames(std::string_view prefix = {}) const;
  rt::Ref<rt::TextureAtlas> getTextureAtlas(std::string_view name) const;
  rt::Ref<rt::SoundClip> getSound(std::string_view name) const;
  const rt::XmlElement* getXml(std::string_view name) const;
  rt::Value getObject(std::string_view name) const;
  std::string getByteArray(std::string_view name) const;
  // The settings of an emitter.
  const rt::XmlElement* getPex(std::string_view name) const;
  // Whether a file of that name has left anything here.
  bool holds(std::string_view name) const;

  // ## Adding replaces what had the name, and ends it.
  void addTexture(std::string_view name, rt::Ref<rt::Texture> texture);
  void addTextureAtlas(std::string_view name, rt::Ref<rt::TextureAtlas> atlas);
  void addSound(std::string_view name, rt::Ref<rt::SoundClip> clip);
  // With the name PARTICLES, in just this spelling, it becomes the file of emitters.
  void addXml(std::string_view name, rt::XmlElement document);
  void addObject(std::string_view name, rt::Value object);
  void addByteArray(std::string_view name, std::string bytes);

  void removeTexture(std::string_view name);
  // With the page that it lies on.
  void removeTextureAtlas(std::string_view name);
  void removeSound(std::string_view name);
  void removeXml(std::string_view name);
  void removeObject(std::string_view name);
  void removeByteArray(std::string_view name);

  // ## Loading
  // A file of the app's folder. Without a name it gets that of the file.
  void enqueueWithName(std::string_view file, std::string_view name = {}, double scale = scaleFactor);
  size_t numQueuedAssets() const { return _queue.size(); }
  // With nothing in the queue it reports 1 at once.
  void loadQueue(Progress onProgress);
  // Forgets what waits, and breaks off every load; those never report 1. Does nothing when nothing waits.
  void purgeQueue();
  bool isLoading() const { return !_runs.empty(); }

  // While it is set, pictures of the map are dropped as they come.
  bool stopCurrentQueue() const { return _stopsQueue; }
  void resetStopCurrentQueue() { _stopsQueue = false; }

  // Pictures of files that nobody sees rest; this says which mustn't.
  RestingPictures& restingPictures() { return *_restingPictures; }

  // After a loss, until everything is back.
  bool isRestorePending() const { return _isRestoring; }

 protected:
  void onDispose() override;

 private:
  struct Entry {
    std::string name;
    std::string file;
    double scale;
  };
  struct Run;
  struct Stock;

  void update();
  void startNext(const std::shared_ptr<Run>& run);
  bool isUnwatched() const;
  bool unpacksAtOnce() const;
  void store(Run& run, const Entry& entry, LoadedFile& file);
  void storeText(Run& run, const Entry& entry, std::string& text);
  void makeAtlas(const rt::XmlElement& description, const std::string& file);
  void makeFont(const rt::XmlElement& description);
  void bindFont(const std::string& name, const rt::XmlElement& description);
  void restore(rt::Texture& texture, const std::string& file);
  void onStopQueue() { _stopsQueue = true; }

  const rt::Folder& _content;
  rt::Timers& _timers;
  std::unique_ptr<FileLoader> _loader;
  const std::unique_ptr<RestingPictures> _restingPictures;
  const std::unique_ptr<Stock> _stock;

  std::vector<Entry> _queue;
  std::vector<std::shared_ptr<Run>> _runs;
  bool _stopsQueue = false;
  bool _isRestoring = false;
};

}  // namespace match
