#pragma once

#include "runtime/core/Clock.h"

namespace match {

// The millisecond clock of the game: the time since the app started. It is there for time budgets and for
// what is seen; the rules of a level count steps and tries instead, so that they don't depend on the machine.
class OrvoTimer {
 public:
  // The app gives it its clock at the start; without one it has a clock of its own.
  static void setClock(const rt::Clock* clock) { _clock = clock; }
  static int32_t now() {
    static const rt::Clock own;
    return (_clock ? _clock : &own)->milliseconds();
  }

 private:
  static inline const rt::Clock* _clock = nullptr;
};

}  // namespace match
