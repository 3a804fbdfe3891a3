#pragma once

#include <string>

#include "gs/GS.h"

namespace match {

// The account that the game on this device belongs to, also after its player has logged out; "" for none.
// What features keep of it beside the player's state is another's when this changes.
inline std::string gameOwner() {
  return gs::GS::isInitialized() ? gs::GS::api().socialNetworkId().value_or("") : "";
}

}  // namespace match
