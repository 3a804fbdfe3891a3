#pragma once

#include <functional>
#include <string>

#include "runtime/text/TextField.h"

namespace match {

// Writes into a text how much time is left, "1:02:05", and again each second until that is over or the text
// has gone. The text never says zero: what then happens is `ended`. What lasts for weeks has another
// `format`.
struct Countdown {
  using Format = std::string (*)(double seconds);
  static void show(rt::TextField& text, std::function<double()> secondsLeft, std::function<void()> ended,
                   Format format = nullptr);
};

}  // namespace match
