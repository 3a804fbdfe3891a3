/*
 * Keeps loaded figures and their pictures by name and makes armatures from them. The order of both
 * lists is the order of asking: loading something again just moves it to the end, and lookups
 * prefer what stands there. Skeletons and pictures are held by shared pointers, so unloading gives
 * up just the library's own hold on them.
 */
#include "runtime/effects/SkeletonLibrary.h"

#include <algorithm>

namespace rt {
namespace {

template <class T>
auto named(std::vector<T>& list, const std::string& name) {
  return std::find_if(list.begin(), list.end(), [&](const T& each) { return each.name == name; });
}

// Moves the entry behind the others, which keep their order: asking for a in a, b, c leaves b, c,
// a.
template <class T>
bool bringToEnd(std::vector<T>& list, const std::string& name) {
  auto found = named(list, name);
  if (found == list.end()) return false;
  std::rotate(found, found + 1, list.end());
  return true;
}

template <class T>
void drop(std::vector<T>& list, const std::string& name) {
  std::erase_if(list, [&](const T& each) { return each.name == name; });
}

}  // namespace

bool SkeletonLibrary::loadSkeleton(const std::string& name) {
  if (bringToEnd(_files, name)) return true;
  Value data = _data(name + "_ske");
  if (!data.isObject()) return false;
  // Filled completely before it joins the list.
  File file{name, {}};
  for (const auto& [armature, skeleton] : data.members()) file.armatures[armature] = Skeleton::from(skeleton);
  _files.push_back(std::move(file));
  return true;
}

bool SkeletonLibrary::loadAtlas(const std::string& name) {
  if (bringToEnd(_atlases, name)) return true;
  Value data = _data(name + "_tex");
  Ref<Texture> sheet = _textures(name + "_tex");
  // Both the data and the texture are needed; with one missing nothing is kept.
  if (!data.isObject() || !sheet) return false;
  auto pictures = std::make_shared<Armature::Pictures>();
  for (const auto& [picture, place] : data.members()) {
    Rect rect{place[0].number(), place[1].number(), place[2].number(), place[3].number()};
    // Pictures without an area are skipped; the others are regions of the one sheet.
    if (!rect.isEmpty()) (*pictures)[picture] = Texture::region(*sheet, rect);
  }
  _atlases.push_back({name, std::move(pictures)});
  return true;
}

void SkeletonLibrary::unloadSkeleton(const std::string& name) {
  drop(_files, name);
}
void SkeletonLibrary::unloadAtlas(const std::string& name) {
  drop(_atlases, name);
}

void SkeletonLibrary::unloadAll() {
  _files.clear();
  _atlases.clear();
}

const SkeletonLibrary::File* SkeletonLibrary::find(std::string_view armature) const {
  // Searched from the back, so the last asked for is met first. The pointer holds only until
  // `_files` changes.
  auto found = std::find_if(_files.rbegin(), _files.rend(), [&](const File& file) {
    return file.armatures.find(armature) != file.armatures.end();
  });
  return found == _files.rend() ? nullptr : &*found;
}

Ref<Armature> SkeletonLibrary::create(std::string_view armature) const {
  const File* file = find(armature);
  if (!file) return make<Armature>(nullptr, nullptr);
  // Its own pictures, else those loaded last.
  std::shared_ptr<const Armature::Pictures> pictures;
  // Stops at the atlas named like the file. If none is, the loop ends with the last one; without
  // atlases the pictures stay null.
  for (const Atlas& atlas : _atlases) {
    pictures = atlas.pictures;
    if (atlas.name == file->name) break;
  }
  // This lookup can't fail, since `find` chose the file for having that armature.
  return make<Armature>(file->armatures.find(armature)->second, pictures);
}

}  // namespace rt
