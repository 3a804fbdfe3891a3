#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "runtime/core/Clock.h"
#include "runtime/core/Object.h"
#include "runtime/render/Texture.h"

namespace match {

class FileLoader;

// Pictures that nobody has seen for a while give their memory up. They come back from their files when they
// are drawn again, which holds a frame up a little, or before that when somebody expects them.
class RestingPictures {
 public:
  using Names = std::vector<std::string>;

  RestingPictures(FileLoader& loader, const rt::Clock& clock) : _loader(loader), _clock(clock) {}

  void watch(rt::Texture& texture, std::string name, std::string path);
  // Now and then: lets those rest whose time has come.
  void update();

  // Pictures whose names begin with one of these may be needed within a minute.
  void expect(const Names& names);
  // The same, and they mustn't rest until the next call. All others may, even if they were expected.
  void keep(const Names& names);

 private:
  struct Picture {
    rt::Weak<rt::Texture> texture;
    std::string name, path;
    double restsAt;
    bool isComing = false;  // since it went to rest

    bool isAmong(const Names& names) const;
  };

  void bring(Picture& picture);

  FileLoader& _loader;
  const rt::Clock& _clock;
  std::vector<Picture> _pictures;
  Names _kept;
  uint64_t _lastFrame = 0;
};

}  // namespace match
