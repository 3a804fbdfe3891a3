#pragma once

#include "runtime/engine/Engine.h"
#include "runtime/stage/Image.h"

namespace match {

// The very first picture, there before anything else of the game is. The title begins with the same one, so
// that nothing jumps.
struct SplashScreenBackground {
  // Covers the stage. Several may share the texture, which goes with the last of them.
  static rt::Ref<rt::Image> create(const rt::Engine& engine);
  // None when the file is missing.
  static rt::Ref<rt::Texture> texture(const rt::Engine& engine);
  static void cover(rt::Image& picture, const rt::Stage& stage);
};

}  // namespace match
