#pragma once

#include "controller/boosters/TapBooster.h"

namespace match {

// Breaks a whole row or column, wherever in it the player taps. Nothing stops it.
class LineBooster : public TapBooster {
 public:
  using TapBooster::TapBooster;

 protected:
  void choose(GameObject& tapped, GameObject& cell) override;

  // Where the line begins.
  virtual GameObject* firstOf(const GameObject& cell) const = 0;
  // Shows it; how many seconds later it reaches the first piece.
  virtual double show(GameObject& first) = 0;
  // All but the first.
  virtual void breakLine(GameObject& first) = 0;

 private:
  void work(GameObject& first);
  void finish();
};

}  // namespace match
