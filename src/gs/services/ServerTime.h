#pragma once

#include <string_view>

#include "runtime/core/EventDispatcher.h"

namespace gs {

// Each time the server tells the time, "update" passes it on: milliseconds since 1970 as the event's data. It
// doesn't go on by itself between two updates.
class ServerTime : public rt::EventDispatcher {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.servertime.ServerTime";
  static constexpr std::string_view UPDATE = "update";

  // False until the server has told the time in this run.
  virtual bool initialized() const = 0;
};

}  // namespace gs
