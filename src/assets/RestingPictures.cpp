/*
 * Frees the memory of watched textures that are out of use and brings them back from their files.
 * Each call of update moves the deadlines of what was seen and lets at most one overdue picture
 * rest. The scenes in _kept and _near are exempt, and bring loads theirs ahead of need.
 */
#include "assets/RestingPictures.h"

#include <algorithm>
#include <utility>

#include "assets/FileLoader.h"
#include "runtime/core/Memory.h"

namespace match {
namespace {

// In seconds, without being seen.
constexpr double PATIENCE = 15;

}  // namespace

// "popup-1" is one of the scene "popup".
bool RestingPictures::Picture::isAmong(const Scenes& scenes) const {
  // "popups-1" isn't among "popup": the character after the scene's name is 's', not '-'.
  return std::any_of(scenes.begin(), scenes.end(), [this](const std::string& scene) {
    return name.starts_with(scene) && (name.size() == scene.size() || name[scene.size()] == '-');
  });
}

void RestingPictures::watch(rt::Texture& texture, std::string name, std::string path) {
  _pictures.push_back({&texture, std::move(name), std::move(path), _clock.seconds() + PATIENCE});
}

void RestingPictures::update() {
  // Textures that are gone must leave first, since the loop below dereferences each one.
  std::erase_if(_pictures, [](const Picture& picture) { return !picture.texture; });
  bool hasFreed = false;
  for (Picture& picture : _pictures) {
    rt::Texture& texture = *picture.texture;
    if (texture.isSeenSince(_lastFrame)) picture.restsAt = _clock.seconds() + PATIENCE;
    // A texture that was drawn meanwhile has come back by itself and is no longer away.
    picture.isAway &= texture.isResting();
    if (texture.isResting() || _clock.seconds() < picture.restsAt) continue;
    if (picture.isAmong(_kept) || picture.isAmong(_near)) continue;
    // One at a time: the system takes its time to have all of their memory back.
    if (hasFreed) continue;
    // The path is copied because entries of _pictures move when others are erased.
    texture.rest(
        [&loader = _loader, path = picture.path] { return std::move(loader.readNow(path).picture); });
    picture.isAway = true;
    hasFreed = true;
  }
  // Whoever is seen in this very frame stays so until there is another.
  _lastFrame = rt::Texture::lastFrame();
  // Memory goes back once, after a run of rests: if calls 1 to 3 each free a picture and call 4
  // none, it happens in call 4.
  if (!hasFreed && _hasFreed) rt::returnFreeMemory();
  _hasFreed = hasFreed;
}

void RestingPictures::keep(const Scenes& scenes) {
  // This takes out scenes that are kept already, so none is listed twice by repeated calls.
  letGo(scenes);
  _kept.insert(_kept.end(), scenes.begin(), scenes.end());
  bring(scenes);
}

void RestingPictures::letGo(const Scenes& scenes) {
  for (Picture& picture : _pictures) {
    // The deadline may have passed while the scene was kept; without a new one its pictures could
    // rest at the next update.
    if (picture.isAmong(scenes)) picture.restsAt = _clock.seconds() + PATIENCE;
  }
  std::erase_if(_kept, [&](const std::string& scene) {
    return std::find(scenes.begin(), scenes.end(), scene) != scenes.end();
  });
}

void RestingPictures::keepNear(const Scenes& scenes) {
  _near = scenes;
  bring(scenes);
}

void RestingPictures::bring(const Scenes& scenes) {
  for (Picture& picture : _pictures) {
    if (!picture.texture || !picture.isAmong(scenes)) continue;
    // Clearing the mark at once keeps a second call from loading the same file again.
    if (!std::exchange(picture.isAway, false)) continue;
    picture.restsAt = _clock.seconds() + PATIENCE;
    picture.isComing = true;
    // The entry is looked up by its texture on arrival, since _pictures may have changed. Its
    // isComing ends even if the file gave no picture.
    _loader.load(picture.path, [this, texture = picture.texture](LoadedFile& file) {
      // It may have been drawn meanwhile.
      if (texture && texture->isResting() && !file.picture.isEmpty()) texture->upload(file.picture);
      for (Picture& known : _pictures) known.isComing &= known.texture.get() != texture.get();
    });
  }
}

bool RestingPictures::areComing(const Scenes& scenes) const {
  return std::any_of(_pictures.begin(), _pictures.end(), [&](const Picture& picture) {
    return picture.isComing && picture.texture && picture.isAmong(scenes);
  });
}

}  // namespace match
