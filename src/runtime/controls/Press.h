#pragma once

#include "runtime/stage/Touch.h"

namespace rt {

// Something that follows a finger: a button, a list that is dragged. One finger does one thing at a time, so
// whoever begins to move takes it from all others.
class Presser {
 public:
  // The finger does something else now: whatever its press would have done stays undone.
  virtual void losePress() = 0;

 protected:
  ~Presser() = default;
};

// Takes a touch from everything that it lies on, but for `taker`.
void takeTouch(const Touch& touch, const DisplayObject& taker);
// Takes all fingers from an object and what it holds.
void losePresses(DisplayObject& top);

}  // namespace rt
