#pragma once

#include "model/level/LevelDef.h"

namespace match {

// A belt that leads nowhere stands still, until the level's data say where its pieces go on.
struct BeltExits {
  // What the data lack for the belts on these layers: from the end of each line to its start.
  static rt::Value missing(const LevelDef& level, const rt::Value& layers);
};

}  // namespace match
