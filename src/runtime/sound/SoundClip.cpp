#include "runtime/sound/SoundClip.h"

#include <unistd.h>

#include <unordered_map>

#include "runtime/core/Log.h"
#include "runtime/sound/Decoder.h"

namespace rt {

Ref<SoundClip> SoundClip::load(const std::string& path) {
  if (access(path.c_str(), R_OK) != 0) return nullptr;
  return make<SoundClip>(path);
}

double SoundClip::seconds() const {
  // The same files are loaded again at every level.
  static std::unordered_map<std::string, double> lengths;
  if (_seconds >= 0) return _seconds;
  auto known = lengths.find(_path);
  if (known == lengths.end()) {
    known = lengths.emplace(_path, Decoder(_path).seconds()).first;
    if (known->second == 0) logError(_path, ": not a sound that can be played");
  }
  return _seconds = known->second;
}

}  // namespace rt
