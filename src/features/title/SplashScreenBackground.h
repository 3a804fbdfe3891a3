#pragma once

#include "runtime/engine/Engine.h"
#include "runtime/stage/Image.h"

namespace match {

class RestingPictures;

// The very first picture, there before anything else of the game is. The title begins with the same one, so
// that nothing jumps.
struct SplashScreenBackground {
  // As resting pictures know it.
  static constexpr const char* SCENE = "splash";

  // Covers the stage. Several may share the texture, which goes with the last of them.
  static rt::Ref<rt::Image> create(const rt::Engine& engine);
  // Whoever holds it lets it rest while nobody sees it.
  static void watch(rt::Texture& texture, const rt::Engine& engine, RestingPictures& pictures);
  // None when the file is missing.
  static rt::Ref<rt::Texture> texture(const rt::Engine& engine);
  static void cover(rt::Image& picture, const rt::Stage& stage);
};

}  // namespace match
