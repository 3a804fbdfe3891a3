#pragma once

#include <map>
#include <string>

#include "runtime/core/Clock.h"
#include "runtime/core/EventDispatcher.h"

namespace match {

// Sends an event unless one of the same name went this way a moment ago: many sprites may ask for it in one
// frame.
class DispatcherUtil {
 public:
  explicit DispatcherUtil(const rt::Clock& clock) : _clock(clock) {}

  void dispatchOnceWithin(rt::EventDispatcher& dispatcher, rt::Event& event, int milliseconds = 1);
  void reset() { _sent.clear(); }

 private:
  const rt::Clock& _clock;
  std::map<std::string, int32_t, std::less<>> _sent;
};

}  // namespace match
