#pragma once

#include <functional>

#include "runtime/effects/Armature.h"

namespace rt {

// The figures that can be shown, by name. A figure "chest" is the data "chest_ske", and for its pictures the
// data "chest_tex" and the texture of that name; the game says where both come from. One file may hold
// several armatures.
class SkeletonLibrary {
 public:
  using Data = std::function<Value(const std::string& name)>;
  using Textures = std::function<Ref<Texture>(const std::string& name)>;

  SkeletonLibrary(Data data, Textures textures) : _data(std::move(data)), _textures(std::move(textures)) {}

  // Each at once and only once. What can't be loaded leaves no trace: the next call tries again.
  bool loadSkeleton(const std::string& name);
  bool loadAtlas(const std::string& name);
  void unloadSkeleton(const std::string& name);
  void unloadAtlas(const std::string& name);
  void unloadAll();

  // A new armature of that name. Where several files have one, the file that was asked for last counts. An
  // unknown name gives one that shows nothing.
  Ref<Armature> create(std::string_view armature) const;
  bool has(std::string_view armature) const { return find(armature) != nullptr; }

 private:
  struct File {
    std::string name;
    std::map<std::string, std::shared_ptr<const Skeleton>, std::less<>> armatures;
  };
  struct Atlas {
    std::string name;
    std::shared_ptr<const Armature::Pictures> pictures;
  };

  const File* find(std::string_view armature) const;

  Data _data;
  Textures _textures;
  // The last asked for comes last.
  std::vector<File> _files;
  std::vector<Atlas> _atlases;
};

}  // namespace rt
