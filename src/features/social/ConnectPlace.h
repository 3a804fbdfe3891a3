#pragma once

#include <string>

namespace match {

// What the places have in common where players can join their friends: the title, the mail, the settings.
struct ConnectPlace {
  // Whether there is a network of friends, and the player is old enough for it.
  static bool isThere();
  // And hasn't joined it yet: whoever has is asked no more, and on the web everybody comes from there.
  static bool isOpen();
  // "+50", or empty for those who have had these coins.
  static std::string reward();
};

}  // namespace match
