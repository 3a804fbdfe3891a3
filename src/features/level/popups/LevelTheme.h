#pragma once

#include <initializer_list>

#include "model/level/LevelDef.h"
#include "runtime/stage/Container.h"

namespace match {

// What stands around a level looks darker and glows red when the level is a hard one. Its layouts have
// holders with a child "basic" and a child "hard" each.
struct LevelTheme {
  static bool isHard(const LevelDef* level);
  // Puts a tree's children back to where its layout has them, though its glow reaches beyond the corner from
  // which all is measured. Any holder tells where that is.
  static void align(rt::Container& tree, const rt::Container& holder);
  // A holder's bands reach across a tablet. In a wider window they grow, about their middle.
  static void spanStage(const rt::Container& holder, double scale = 1);
  // Leaves one child of each holder to be seen.
  static void show(bool isHard, std::initializer_list<rt::Container*> holders);
  // Sparks that rise in the holder's "hard" child, and its pulse. Both end with it.
  static void glow(rt::Container& holder, double sparkSize);
};

}  // namespace match
