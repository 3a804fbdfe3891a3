#include "runtime/system/window/Notice.h"

#include <SDL.h>

#include <string_view>

namespace rt {

void showNotice(const std::string& title, const std::string& text) {
  const char* driver = SDL_GetCurrentVideoDriver();
  if (!driver || std::string_view(driver) == "offscreen" || std::string_view(driver) == "dummy") return;
  SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, title.c_str(), text.c_str(), nullptr);
}

}  // namespace rt
