#pragma once

#include <string>

#include "runtime/core/Object.h"

namespace rt {

// A sound file that can be played any number of times, also over itself. Making one costs next to nothing:
// its length is read when it is first asked for, its samples only while it sounds.
class SoundClip : public Object {
 public:
  // None when there is no such file.
  static Ref<SoundClip> load(const std::string& path);

  const std::string& path() const { return _path; }
  // 0 for a file that can't be played.
  double seconds() const;
  // The same for any file. Each is read once; any thread may ask.
  static double secondsOf(const std::string& path);

 private:
  template <class T, class... Args>
  friend auto make(Args&&... args);
  explicit SoundClip(std::string path);

  std::string _path;
  mutable double _seconds = -1;
};

}  // namespace rt
