#pragma once

#include "assets/FileLoader.h"

namespace match {

// As long as it exists, pictures are unpacked when they are loaded, as players have it. Elsewhere tests do
// without what nobody looks at.
struct WholePictures {
  WholePictures() { FileLoader::unpacksAll = true; }
  ~WholePictures() { FileLoader::unpacksAll = false; }
};

}  // namespace match
