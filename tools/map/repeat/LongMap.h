#pragma once

#include "common/Files.h"

namespace map {

// Makes a content folder with a map of so many episodes out of `content`, by repeating what is painted and
// the levels of the first episode. It's for tests and measurements: lands that are shorter there are
// squeezed. What stays as it was is only linked.
void makeLongMap(const workshop::fs::path& content, const workshop::fs::path& folder, int episodes);

}  // namespace map
