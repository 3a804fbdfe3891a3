#pragma once

#include <string_view>

#include "runtime/core/Object.h"
#include "runtime/core/Value.h"

namespace match {

// Who brings what is tracked to the analysts. It keeps the very payload that it is handed, and may add to it.
class ITracking : public rt::Object {
 public:
  // Raises an error when nothing can be tracked in this run.
  virtual void init() = 0;
  virtual void startSession() = 0;
  virtual void endSession() = 0;
  virtual void trackEvent(std::string_view id, const rt::Value& payload) = 0;
  // What was paid for with real money.
  virtual void trackMTX(std::string_view productId, const rt::Value& payload) = 0;
  // Sends what waits.
  virtual void flush() = 0;
};

}  // namespace match
