#pragma once

#include <string>

#include "common/Files.h"

namespace fonts {

// The whole licence of what a Debian package has installed, to go with the font. Packages name the common
// ones only by their place on the system, and speak of the packaging too, which doesn't ship.
std::string licenceOf(const std::string& package);
// The files that say so.
workshop::fs::path copyrightOf(const std::string& package);

}  // namespace fonts
