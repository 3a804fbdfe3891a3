#pragma once

#include "runtime/stage/Container.h"
#include "runtime/text/TextField.h"

namespace match {

class FloatUpTextPool;

// A score over the board: it rises by half a cell while it fades, then waits in its pool for the next one.
// Once it has begun, a pause of the game doesn't hold it.
class FloatUpText : public rt::TextField {
 public:
  static constexpr double yOffset = -34;

  explicit FloatUpText(FloatUpTextPool& pool);

  void start();
  void reset();

  // Where it is to be shown; none while it is idle.
  rt::Weak<rt::Container> container;

 private:
  void finish();

  rt::Weak<FloatUpTextPool> _pool;
};

}  // namespace match
