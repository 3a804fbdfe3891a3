/*
 * Loads queued files a few at a time, sorts what they hold into one stock by kind and hands it out
 * by name. loadQueue turns the queue into a run, startNext feeds its files to the loader, and each
 * file that comes back goes through store. Descriptions of atlases and fonts are laid aside in the
 * run, since they need pictures that may come later; update makes them once the run's files are
 * done, and then reports 1. After a loss of textures, restore reads their files again and update
 * sends the event when none is lost.
 */
#include "assets/AssetManager.h"

#include <algorithm>
#include <map>
#include <memory>
#include <utility>

#include "app/NotificationType.h"
#include "app/device/Crashlytics.h"
#include "assets/FileLoader.h"
#include "assets/NamedStore.h"
#include "assets/RestingPictures.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "runtime/core/Timers.h"
#include "runtime/render/Page.h"
#include "runtime/render/TextureAtlas.h"
#include "runtime/sound/SoundClip.h"
#include "runtime/system/Files.h"
#include "runtime/text/Fonts.h"

namespace match {
namespace {

// Of one load; the others wait their turn.
constexpr size_t filesAtATime = 3;
constexpr std::string_view MAP_PICTURE = "map_bg";

// "spritesheets/game.png" is "game".
std::string nameOf(std::string_view file) {
  // Without a folder find_last_of gives npos, and npos + 1 is 0, so the whole text is kept. Only
  // the last extension goes: "a/big%20map.v2.png" becomes "big map.v2".
  std::string name(file.substr(file.find_last_of("/\\") + 1));
  for (size_t at; (at = name.find("%20")) != std::string::npos;) name.replace(at, 3, " ");
  return name.substr(0, name.rfind('.'));
}

bool isSound(std::string_view file) {
  return file.ends_with(".ogg") || file.ends_with(".mp3");
}

// What a text begins with, behind a byte order mark and blanks; 0 for an empty one.
char firstLetter(std::string_view text) {
  if (text.starts_with("\xEF\xBB\xBF")) text.remove_prefix(3);
  // The length is given because the set begins with a zero character, at which a plain literal
  // would end.
  const size_t at = text.find_first_not_of(std::string_view("\0\r\n ", 4));
  return at == std::string_view::npos ? '\0' : text[at];
}

rt::Bitmap blank(const rt::Texture& texture) {
  // From stage units back to pixels, rounded, and at least 1: a width of 51 at scale 0.5 gives 26.
  return rt::Bitmap(std::max(1, static_cast<int>(texture.width() * texture.scale() + 0.5)),
                    std::max(1, static_cast<int>(texture.height() * texture.scale() + 0.5)));
}

// As large as it was drawn, however many pixels of it there are.
rt::Ref<rt::Texture> makeTexture(const LoadedFile& file, const std::string& path, double scale) {
  // No pixels means that the file hasn't been unpacked. The texture gets its size now and a
  // function that reads the picture when it is needed.
  if (file.picture.isEmpty())
    return rt::Texture::unseen(file.width, file.height, scale,
                               [path] { return std::move(FileLoader::read(path).picture); });
  if (file.picture.width == file.width) return rt::Texture::fromBitmap(file.picture, scale);
  // The picture has another width than the file, say 512 for 1024. A bitmap with nothing but the
  // full size fixes the measures of the texture, and the pixels there are follow by upload.
  rt::Bitmap outline;
  outline.width = file.width, outline.height = file.height;
  rt::Ref<rt::Texture> texture = rt::Texture::fromBitmap(outline, scale);
  texture->upload(file.picture);
  return texture;
}

}  // namespace

// One load: the files that were in the queue at its start.
struct AssetManager::Run {
  // Mustn't change once the load has begun: callbacks hold references to single entries, and keep
  // the run alive for that.
  std::vector<Entry> entries;
  Progress onProgress;
  size_t started = 0;
  // Counts failed files too. The difference to `started` is what the loader still has in hand.
  size_t done = 0;
  // Files already with the loader still come back after a cancel; their callback looks here and
  // drops them.
  bool isCancelled = false;
  // With the files that they stand in. They name pictures that may come after them.
  std::vector<std::pair<std::string, rt::XmlElement>> atlases;
  std::vector<rt::XmlElement> fonts;
};

// What has been loaded.
struct AssetManager::Stock {
  NamedStore<rt::Ref<rt::Texture>> textures;
  NamedStore<rt::Ref<rt::TextureAtlas>> atlases;
  NamedStore<rt::Ref<rt::SoundClip>> sounds;
  // Shared, so that the store can hold them by value while getXml gives out a plain pointer.
  NamedStore<std::shared_ptr<const rt::XmlElement>> xmls;
  NamedStore<rt::Value> objects;
  NamedStore<std::string> byteArrays;
  rt::XmlElement particles;
  // Letters that lie on a picture which isn't loaded, or not all the time.
  std::map<std::string, rt::XmlElement> waitingFonts;
};

AssetManager::AssetManager(const rt::Folder& content, rt::Timers& timers, rt::EventDispatcher& bus)
    : _content(content),
      _timers(timers),
      _loader(std::make_unique<FileLoader>(filesAtATime)),
      _restingPictures(std::make_unique<RestingPictures>(*_loader, timers.clock())),
      _stock(std::make_unique<Stock>()) {
  bus.on<&AssetManager::onStopQueue>(NotificationType::START_GAME, *this);
  bus.on<&AssetManager::onStopQueue>(NotificationType::SHOW_GRULOK_MAP, *this);
  timers.every(0, *this, [this] { update(); });
  timers.every(1, *this, [this] {
    // Pictures rest only where they are unpacked at once, and while textures can be made.
    if (unpacksAtOnce() && rt::Texture::canBeMade()) _restingPictures->update();
  });
}

AssetManager::~AssetManager() {
  // Has to happen here: in the base class's destructor a virtual call would no longer reach the
  // onDispose below.
  dispose();
}

void AssetManager::onDispose() {
  _queue.clear();
  // Clearing the list isn't enough, as callbacks that are still out hold their run themselves.
  for (const std::shared_ptr<Run>& run : _runs) run->isCancelled = true;
  _runs.clear();
  for (const auto& [name, atlas] : _stock->atlases) atlas->dispose();
  for (const auto& [name, texture] : _stock->textures) texture->dispose();
  EventDispatcher::onDispose();
}

rt::Ref<rt::Texture> AssetManager::getTexture(std::string_view name) const {
  if (rt::Ref<rt::Texture> texture = _stock->textures.get(name)) return texture;
  for (const auto& [page, atlas] : _stock->atlases) {
    if (rt::Texture* picture = atlas->texture(name)) return picture;
  }
  return nullptr;
}

std::vector<rt::Ref<rt::Texture>> AssetManager::getTextures(std::string_view prefix) const {
  std::vector<rt::Ref<rt::Texture>> found;
  for (const std::string& name : getTextureNames(prefix)) found.push_back(getTexture(name));
  return found;
}

std::vector<std::string> AssetManager::getTextureNames(std::string_view prefix) const {
  std::vector<std::string> found = _stock->textures.names(prefix);
  for (const auto& [page, atlas] : _stock->atlases) {
    // A name that occurs in several places is listed once for each, and getTextures then returns
    // the same texture for each of them.
    for (std::string& name : atlas->names(prefix)) found.push_back(std::move(name));
  }
  // As text "walk_10" comes before "walk_2", so numbered frames need leading zeros to play in
  // order.
  std::sort(found.begin(), found.end());
  return found;
}

rt::Ref<rt::TextureAtlas> AssetManager::getTextureAtlas(std::string_view name) const {
  return _stock->atlases.get(name);
}

rt::Ref<rt::SoundClip> AssetManager::getSound(std::string_view name) const {
  return _stock->sounds.get(name);
}

const rt::XmlElement* AssetManager::getXml(std::string_view name) const {
  // The pointer is good until the document is replaced or removed; don't keep it across a load.
  return _stock->xmls.get(name).get();
}

rt::Value AssetManager::getObject(std::string_view name) const {
  return _stock->objects.get(name);
}

std::string AssetManager::getByteArray(std::string_view name) const {
  return _stock->byteArrays.get(name);
}

const rt::XmlElement* AssetManager::getPex(std::string_view name) const {
  return _stock->particles.child(rt::lowerCase(name));
}

bool AssetManager::holds(std::string_view name) const {
  // Looks at the names of whole files. A picture inside an atlas doesn't count, though getTexture
  // finds it, and neither do emitters or fonts.
  return _stock->textures.has(name) || _stock->atlases.has(name) || _stock->sounds.has(name) ||
         _stock->xmls.has(name) || _stock->objects.has(name) || _stock->byteArrays.has(name);
}

void AssetManager::addTexture(std::string_view name, rt::Ref<rt::Texture> texture) {
  const rt::Ref<rt::Texture> old = _stock->textures.set(name, texture);
  // Adding the same texture again mustn't end it.
  if (old && old != texture) old->dispose();
}

void AssetManager::addTextureAtlas(std::string_view name, rt::Ref<rt::TextureAtlas> atlas) {
  const rt::Ref<rt::TextureAtlas> old = _stock->atlases.take(name);
  // The new one may lie on the same page.
  if (old && old != atlas && &old->page() != &atlas->page()) old->dispose();
  _stock->atlases.set(name, std::move(atlas));
}

void AssetManager::addSound(std::string_view name, rt::Ref<rt::SoundClip> clip) {
  _stock->sounds.set(name, std::move(clip));
}

void AssetManager::addObject(std::string_view name, rt::Value object) {
  _stock->objects.set(name, std::move(object));
}

void AssetManager::addByteArray(std::string_view name, std::string bytes) {
  _stock->byteArrays.set(name, std::move(bytes));
}

void AssetManager::addXml(std::string_view name, rt::XmlElement document) {
  if (name == PARTICLES) {
    // Pointers that getPex gave out lead into the old document and are void after this.
    _stock->particles = std::move(document);
  } else {
    _stock->xmls.set(name, std::make_shared<const rt::XmlElement>(std::move(document)));
  }
}

void AssetManager::removeTexture(std::string_view name) {
  if (const rt::Ref<rt::Texture> texture = _stock->textures.take(name)) texture->dispose();
}

void AssetManager::removeTextureAtlas(std::string_view name) {
  const rt::Ref<rt::TextureAtlas> atlas = _stock->atlases.take(name);
  if (!atlas) return;
  // An ended page would hide pictures of its name in other atlases.
  if (_stock->textures.get(name) == &atlas->page()) _stock->textures.take(name);
  atlas->dispose();
}

void AssetManager::removeSound(std::string_view name) {
  // Only the store's reference goes; a clip that somebody still holds lives on.
  _stock->sounds.take(name);
}

void AssetManager::removeXml(std::string_view name) {
  _stock->xmls.take(name);
}

void AssetManager::removeObject(std::string_view name) {
  _stock->objects.take(name);
}

void AssetManager::removeByteArray(std::string_view name) {
  _stock->byteArrays.take(name);
}

void AssetManager::enqueueWithName(std::string_view file, std::string_view name, double scale) {
  _queue.push_back({name.empty() ? nameOf(file) : std::string(name), std::string(file), scale});
}

void AssetManager::loadQueue(Progress onProgress) {
  if (_queue.empty()) return onProgress(1);
  auto run = std::make_shared<Run>();
  // Leaves the queue empty, so files that are added from now on belong to the next load.
  run->entries = std::exchange(_queue, {});
  run->onProgress = std::move(onProgress);
  _runs.push_back(run);
  startNext(run);
}

void AssetManager::purgeQueue() {
  if (_queue.empty()) return;
  _queue.clear();
  for (const std::shared_ptr<Run>& run : _runs) run->isCancelled = true;
  _runs.clear();
}

void AssetManager::startNext(const std::shared_ptr<Run>& run) {
  // As many again lie ready, so that no thread waits for the next frame.
  while (run->started < run->entries.size() && run->started - run->done < 2 * filesAtATime) {
    const Entry& entry = run->entries[run->started++];
    _loader->load(
        _content.pathOf(entry.file),
        [this, run, &entry](LoadedFile& file) {
          if (run->isCancelled) return;
          ++run->done;
          // Before storing, so that the loader has work while this thread makes the texture.
          startNext(run);
          store(*run, entry, file);
          // Stops at 0.9, since atlases and fonts are still to be made: 3 files of 10 give 0.27.
          // The 1 comes from update.
          run->onProgress(0.9 * static_cast<double>(run->done) / static_cast<double>(run->entries.size()));
        },
        !unpacksAtOnce());
  }
}

// Time is moved by hand, and at most a few of its frames are ever drawn.
bool AssetManager::isUnwatched() const {
  return _timers.clock().isHeld();
}

// Else a picture is unpacked when the first of those frames shows it.
bool AssetManager::unpacksAtOnce() const {
  return !isUnwatched() || FileLoader::unpacksAll;
}

void AssetManager::update() {
  // Finished files wait in the loader until textures can be made again, for their callbacks make
  // them.
  if (!rt::Texture::canBeMade()) return;
  // A progress callback or listener may let go of the last reference to the manager in the middle
  // of this.
  const rt::Ref<AssetManager> keep(this);
  if (_loader->wantsWholePictures()) {
    for (const auto& [name, texture] : _stock->textures) {
      // Parts of another texture are skipped, as are pages that can't restore themselves or are
      // still unseen.
      const auto* page = texture->parent() ? nullptr : texture->page();
      if (page && page->restore && !page->unseen) page->restore();
    }
  }
  // Whoever moves time by hand doesn't wait for disks.
  if (isUnwatched()) {
    _loader->finish();
  } else {
    _loader->update();
  }
  // Over a copy, because runs are erased here and a callback may start or purge loads. The check
  // for a cancel catches a run that an earlier callback has just purged.
  for (const std::shared_ptr<Run>& run : std::vector(_runs)) {
    if (run->isCancelled || run->done < run->entries.size()) continue;
    // Out of the list before its callback, so that isLoading no longer counts it there.
    std::erase(_runs, run);
    // Atlases before fonts, whose letters may lie in one of them.
    for (const auto& [file, description] : run->atlases) makeAtlas(description, file);
    for (const rt::XmlElement& font : run->fonts) makeFont(font);
    run->onProgress(1);
  }
  if (_isRestoring && rt::Texture::lostCount() == 0) {
    // Cleared before sending, so that listeners who ask find nothing pending.
    _isRestoring = false;
    dispatchEventWith(TEXTURES_RESTORED);
  }
}

void AssetManager::store(Run& run, const Entry& entry, LoadedFile& file) {
  // Any name that contains it counts, so "map_bg_2" is dropped as well. The file has been counted
  // as done and the load still completes.
  if (_stopsQueue && entry.name.find(MAP_PICTURE) != std::string::npos) return;
  if (std::max(file.width, file.height) > rt::Texture::longestSide()) {
    // Set as a fault, it takes the same way as a file that couldn't be read: logged and left out.
    file.fault = rt::join(file.width, " by ", file.height, " pixels are too many for this device");
  }
  if (!file.fault.empty()) {
    rt::logWarning(entry.file, ": ", file.fault);
    Crashlytics::log(rt::join("onIoError in AssetManager ", entry.file, ": ", file.fault));
  } else if (isSound(entry.file)) {
    // The clip is loaded from its path, not from the bytes at hand.
    addSound(entry.name, rt::SoundClip::load(_content.pathOf(entry.file)));
  } else if (file.width == 0) {
    storeText(run, entry, file.bytes);
  } else {
    const rt::Ref<rt::Texture> texture = makeTexture(file, _content.pathOf(entry.file), entry.scale);
    // The path is copied because the entry goes with its run, and the manager is held weakly
    // because a texture may outlive it.
    texture->onRestore([manager = rt::Weak<AssetManager>(this), path = entry.file](rt::Texture& lost) {
      if (manager) manager->restore(lost, path);
    });
    addTexture(entry.name, texture);
    // Letters are small, and wanted everywhere.
    if (!entry.file.starts_with("fonts/"))
      _restingPictures->watch(*texture, entry.name, _content.pathOf(entry.file));
  }
}

void AssetManager::storeText(Run& run, const Entry& entry, std::string& text) {
  rt::ParseError error;
  // The content decides, not the extension: JSON in a file called ".txt" still becomes an object.
  const char first = firstLetter(text);
  if (first == '<') {
    std::optional<rt::XmlElement> document = rt::parseXml(text, &error);
    if (!document) {
      rt::logWarning(error.at(entry.file));
    } else if (document->name == "TextureAtlas") {
      // Kept for update, as the page may not be there yet.
      run.atlases.emplace_back(entry.file, std::move(*document));
    } else if (document->name == "font") {
      run.fonts.push_back(std::move(*document));
    } else {
      addXml(entry.name, std::move(*document));
    }
  } else if (first == '{' || first == '[') {
    rt::Value object = rt::parseJson(text, &error);
    if (object.isAbsent()) {
      rt::logWarning(error.at(entry.file));
    } else {
      addObject(entry.name, std::move(object));
    }
  } else {
    // The extension matters just for the warning; the bytes are stored either way.
    if (entry.file.ends_with(".xml") || entry.file.ends_with(".json")) {
      rt::logWarning(entry.file, text.empty() ? ": it is empty" : ": what it holds is neither XML nor JSON");
    }
    addByteArray(entry.name, std::move(text));
  }
}

void AssetManager::makeAtlas(const rt::XmlElement& description, const std::string& file) {
  // The atlas is named after its picture, not after its own file: an imagePath of "game.png" makes
  // it "game". So the page must have been stored under its file's name.
  const std::string name = nameOf(description.attribute("imagePath"));
  const rt::Ref<rt::Texture> page = getTexture(name);
  if (!page) return rt::logWarning(file, ": its page \"", name, "\" isn't loaded");
  const auto atlas = rt::make<rt::TextureAtlas>(page, description);
  addTextureAtlas(name, atlas);
  // Fonts made earlier are bound now if this atlas has their letters. They stay in the waiting
  // list, so an atlas that is loaded again binds them anew.
  for (const auto& [font, letters] : _stock->waitingFonts) {
    if (atlas->texture(font)) bindFont(font, letters);
  }
}

void AssetManager::makeFont(const rt::XmlElement& description) {
  const rt::XmlElement* pages = description.child("pages");
  // The first page gives the font its name and its letters; a description without one is passed
  // over silently.
  const rt::XmlElement* first = pages ? pages->child("page") : nullptr;
  if (!first) return;
  const std::string name = rt::lowerCase(nameOf(first->attribute("file")));
  // An atlas that holds the letters may come later, and go, and come again.
  const rt::Ref<rt::Texture> page = getTexture(name);
  // A page with a parent is part of an atlas. A later description of the same name replaces the
  // one that waits.
  if (!page || page->parent()) _stock->waitingFonts.insert_or_assign(name, description);
  bindFont(name, description);
}

void AssetManager::bindFont(const std::string& name, const rt::XmlElement& description) {
  // Without a picture nothing is added, which is why makeFont may call this before the letters are
  // there.
  if (const rt::Ref<rt::Texture> page = getTexture(name))
    rt::Fonts::add(name, rt::make<rt::BitmapFont>(page, description));
}

void AssetManager::restore(rt::Texture& texture, const std::string& file) {
  _isRestoring = true;
  // Goes straight to the loader and belongs to no run, so purgeQueue can't break it off. The
  // texture is held weakly, as it may be gone before its file arrives.
  _loader->load(_content.pathOf(file), [lost = rt::Weak<rt::Texture>(&texture)](LoadedFile& found) {
    // One that can't be had again stays empty; nobody may wait for it for ever.
    if (const rt::Ref<rt::Texture> texture{lost.get()})
      texture->upload(found.picture.isEmpty() ? blank(*texture) : found.picture);
  });
}

}  // namespace match
