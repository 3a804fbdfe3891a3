/*
 * Makes clips from paths and finds their lengths when asked. Each clip remembers its own length,
 * and behind them stands one table for all clips, guarded by a lock.
 */
#include "runtime/sound/SoundClip.h"

#include <unistd.h>

#include <mutex>
#include <unordered_map>

#include "runtime/core/Log.h"
#include "runtime/sound/Decoder.h"

namespace rt {

SoundClip::SoundClip(std::string path) : _path(std::move(path)) {}

Ref<SoundClip> SoundClip::load(const std::string& path) {
  if (access(path.c_str(), R_OK) != 0) return nullptr;
  return make<SoundClip>(path);
}

double SoundClip::seconds() const {
  if (_seconds < 0) _seconds = secondsOf(_path);
  return _seconds;
}

double SoundClip::secondsOf(const std::string& path) {
  // The same files are loaded again at every level.
  static std::mutex gate;
  static std::unordered_map<std::string, double> lengths;
  const auto known = [&] {
    std::lock_guard lock(gate);
    const auto found = lengths.find(path);
    // -1 means not yet read; 0 is a known answer, so an unplayable file isn't opened again.
    return found == lengths.end() ? -1 : found->second;
  };
  if (const double length = known(); length >= 0) return length;
  // Read outside the lock, so that others needn't wait for the file. If two threads read the same
  // one, the first entry stays and one of them logs.
  const double length = Decoder(path).seconds();
  std::lock_guard lock(gate);
  const bool isNew = lengths.emplace(path, length).second;
  if (isNew && length == 0) logError(path, ": not a sound that can be played");
  return length;
}

}  // namespace rt
