#pragma once

#include "runtime/core/Object.h"

namespace match {

// A mechanic of a level that acts between moves: falling collectibles, belts, milk, creatures, buttons. The
// board owns one of each; they do their work when they hear the board's events.
class IObjectiveManager : public rt::Object {
 public:
  // Reads the level that was just built.
  virtual void init() = 0;
  // Forgets it.
  virtual void reset() = 0;
  // On a copied board, after `init`: what the other board's has counted.
  virtual void continueFrom(const IObjectiveManager& /*other*/) {}
};

}  // namespace match
