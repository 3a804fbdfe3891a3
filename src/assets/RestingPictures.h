#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "runtime/core/Clock.h"
#include "runtime/core/Object.h"
#include "runtime/render/Texture.h"

namespace match {

class FileLoader;

// Pictures that nobody has seen for a while, and that no tap can ask for, give their memory up. They come
// back from their files when they are near again, or at the latest when they are drawn, which holds a frame
// up.
class RestingPictures {
 public:
  using Scenes = std::vector<std::string>;

  RestingPictures(FileLoader& loader, const rt::Clock& clock) : _loader(loader), _clock(clock) {}

  void watch(rt::Texture& texture, std::string name, std::string path);
  // Now and then: lets those rest whose time has come.
  void update();

  // The pictures of these scenes don't rest, and come back if they do.
  void keep(const Scenes& scenes);
  void letGo(const Scenes& scenes);
  // Whether any of them is on its way back.
  bool areComing(const Scenes& scenes) const;
  // As `keep`, until the next call: for what lies around the place in view.
  void keepNear(const Scenes& scenes);

 private:
  struct Picture {
    rt::Weak<rt::Texture> texture;
    std::string name, path;
    double restsAt;
    bool isAway = false;    // it rests, and isn't on its way back
    bool isComing = false;  // it is

    bool isAmong(const Scenes& scenes) const;
  };

  void bring(const Scenes& scenes);

  FileLoader& _loader;
  const rt::Clock& _clock;
  std::vector<Picture> _pictures;
  Scenes _kept, _near;
  uint64_t _lastFrame = 0;
  bool _hasFreed = false;
};

}  // namespace match
