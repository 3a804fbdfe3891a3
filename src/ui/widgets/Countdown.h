#pragma once

#include <functional>

#include "runtime/text/TextField.h"

namespace match {

// Writes into a text how much time is left, "1:02:05", and again each second until that is over or the text
// has gone. The text never says zero: what then happens is `ended`.
struct Countdown {
  static void show(rt::TextField& text, std::function<double()> secondsLeft, std::function<void()> ended);
};

}  // namespace match
