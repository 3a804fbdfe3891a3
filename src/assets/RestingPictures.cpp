#include "assets/RestingPictures.h"

#include <algorithm>
#include <utility>

#include "assets/FileLoader.h"
#include "runtime/core/Memory.h"

namespace match {
namespace {

// In seconds: without being seen, and for those that are expected.
constexpr double PATIENCE = 15, EXPECTED_PATIENCE = 60;

}  // namespace

bool RestingPictures::Picture::isAmong(const Names& names) const {
  return std::any_of(names.begin(), names.end(),
                     [this](const auto& start) { return name.starts_with(start); });
}

void RestingPictures::watch(rt::Texture& texture, std::string name, std::string path) {
  _pictures.push_back({&texture, std::move(name), std::move(path), _clock.seconds() + PATIENCE});
}

void RestingPictures::update() {
  std::erase_if(_pictures, [](const Picture& picture) { return !picture.texture; });
  bool hasFreed = false;
  for (Picture& picture : _pictures) {
    rt::Texture& texture = *picture.texture;
    if (texture.isSeenSince(_lastFrame))
      picture.restsAt = std::max(picture.restsAt, _clock.seconds() + PATIENCE);
    if (texture.isResting() || _clock.seconds() < picture.restsAt || picture.isAmong(_kept)) continue;
    texture.rest([path = picture.path] { return std::move(FileLoader::read(path).picture); });
    picture.isComing = false;
    hasFreed = true;
  }
  // Whoever is seen in this very frame stays so until there is another.
  _lastFrame = rt::Texture::lastFrame();
  if (hasFreed) rt::returnFreeMemory();
}

void RestingPictures::expect(const Names& names) {
  for (Picture& picture : _pictures) {
    if (picture.texture && picture.isAmong(names)) bring(picture);
  }
}

void RestingPictures::keep(const Names& names) {
  _kept = names;
  for (Picture& picture : _pictures) picture.restsAt = std::min(picture.restsAt, _clock.seconds() + PATIENCE);
  expect(names);
}

void RestingPictures::bring(Picture& picture) {
  picture.restsAt = _clock.seconds() + EXPECTED_PATIENCE;
  if (!picture.texture->isResting() || std::exchange(picture.isComing, true)) return;
  _loader.load(picture.path, [texture = picture.texture](LoadedFile& file) {
    // It may have been drawn meanwhile.
    if (texture && texture->isResting() && !file.picture.isEmpty()) texture->upload(file.picture);
  });
}

}  // namespace match
