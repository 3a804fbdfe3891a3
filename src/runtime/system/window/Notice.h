#pragma once

#include <string>

namespace rt {

// A message of the system's own, for what goes wrong before the game can draw anything. Returns when the
// player has read it; where nobody could see it, at once.
void showNotice(const std::string& title, const std::string& text);

}  // namespace rt
