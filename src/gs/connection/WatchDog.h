#pragma once

#include <string_view>

#include "runtime/core/Object.h"

namespace gs {

// Sends the server a sign of life when the game is silent for too long after its start.
class WatchDog : public rt::Object {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.watchdog.WatchDog";
  // The game isn't silent.
  virtual void kick() = 0;
};

}  // namespace gs
