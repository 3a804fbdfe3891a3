#pragma once

#include "common/Files.h"
#include "particles/emitter/Emitter.h"

namespace particles {

// A picture of each emitter at a few moments after its start, drawn with the built textures of `content`, or
// with soft dots where one is missing.
std::string previewPicture(const std::vector<Emitter>& emitters, const workshop::fs::path& content);

}  // namespace particles
