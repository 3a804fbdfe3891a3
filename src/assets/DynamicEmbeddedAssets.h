#pragma once

#include <string_view>

#include "assets/EmbeddedFiles.h"
#include "runtime/core/Value.h"
#include "runtime/sound/SoundClip.h"

namespace match {

// What is at hand before any picture has been loaded: the sounds, and the data of figures that move
// ("chest_ske", "chest_tex"). Each is read anew when it is asked for, so whoever needs it again keeps it.
class DynamicEmbeddedAssets {
 public:
  explicit DynamicEmbeddedAssets(const rt::Folder& content) : _files(content, {"sounds/", "skeletons/"}) {}

  bool has(std::string_view name) const { return !_files.fileOf(name).empty(); }
  // None when there is no sound of that name.
  rt::Ref<rt::SoundClip> sound(std::string_view name) const {
    const std::string file = _files.fileOf(name);
    return file.starts_with("sounds/") ? rt::SoundClip::load(_files.content.pathOf(file)) : nullptr;
  }
  // Absent when there is no data of that name, or none that can be read.
  rt::Value data(std::string_view name) const {
    const std::string file = _files.fileOf(name);
    return file.ends_with(".json") ? _files.content.readJson(file) : rt::Value();
  }

 private:
  EmbeddedFiles _files;
};

}  // namespace match
