#pragma once

#include "config/BootstrapConfig.h"
#include "config/BuildConfig.h"

namespace match {

// Where the game's servers are: as the services' descriptor says, or all at one address. "" where there is
// none.
struct ServerAddresses {
  ServerAddresses(const BootstrapConfig& embedded, const BuildConfig& build);
  void addTo(rt::Value& descriptor) const;

  std::string game, figures, revenue, privacy, promotions;
};

}  // namespace match
