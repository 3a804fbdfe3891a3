#pragma once

#include "runtime/stage/Container.h"
#include "runtime/text/TextField.h"

namespace match {

class FloatUpTextPool;

// A score over the board: it rises by half a cell while it fades, then waits in its pool for the next one.
// It keeps to the board's time, or it would still be there when new pieces have come.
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
