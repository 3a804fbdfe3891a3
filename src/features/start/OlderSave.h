#pragma once

#include <string_view>

#include "runtime/system/Files.h"

namespace match {

// The save of an older release, when it couldn't be read at the update and the player has begun anew since.
// As soon as it can be read the further of the two goes on: that is looked at once, and the other one is kept
// aside.
struct OlderSave {
  // Lies in the data folder from then on.
  static constexpr std::string_view COMPARED = "migrationForVLR3624";

  // Before the services start, which take it over.
  static void recover(rt::AppFolder& data);
};

}  // namespace match
