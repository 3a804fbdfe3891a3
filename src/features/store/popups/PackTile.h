#pragma once

#include <string>
#include <vector>

#include "features/store/AbstractStoreObject.h"
#include "runtime/stage/Container.h"

namespace match {

// What lies in a pack besides its coins, each thing on a tile of its own. A tap on a tile says what it is.
struct PackTile {
  std::string texture, amount, hint;

  // With what is known of costumes, a certain one says how many charges it holds.
  static std::vector<PackTile> of(const StoreObjectDef& pack, const rt::Value& costumes = {});
  // Shows the first of the groups that has tiles enough, or the last one, and fills it.
  static void show(const std::vector<PackTile>& tiles, const std::vector<rt::Container*>& groups);
  // The tiles of each line share what room comes to the right of them.
  static void widen(rt::Container& group, double extra);
};

}  // namespace match
