#include "runtime/system/window/Turning.h"

#include <SDL.h>

#include <string_view>

namespace rt {
namespace {

constexpr const char* upright = "Portrait PortraitUpsideDown";
constexpr const char* anyWay = "Portrait PortraitUpsideDown LandscapeLeft LandscapeRight";

}  // namespace

void allowTurning(bool allowed) {
  SDL_SetHint(SDL_HINT_ORIENTATIONS, allowed ? anyWay : upright);
}

bool isTurningAllowed() {
  const char* hint = SDL_GetHint(SDL_HINT_ORIENTATIONS);
  return hint && std::string_view(hint) == anyWay;
}

}  // namespace rt
