#pragma once

#include "controller/boosters/AbstractBooster.h"
#include "model/GameObject.h"

namespace match {

// Waits until the player taps something on the board that it can work on. Other taps change nothing.
class TapBooster : public AbstractBooster {
 public:
  using AbstractBooster::AbstractBooster;

 protected:
  void onCreated() override;

  // `tapped` is what was seen under the finger, `cell` the part of it there: they differ for what covers
  // several cells.
  virtual void choose(GameObject& tapped, GameObject& cell) = 0;
  // That is what it works on; there is no way back.
  void accept(GameObject& target);

 private:
  void onTap(rt::Event& event);
};

}  // namespace match
