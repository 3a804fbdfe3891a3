#pragma once

#include <string_view>

#include "runtime/core/EventDispatcher.h"

namespace match {

// The last stop of what the analysts are told: a server, or a log.
class AnalyticsClient : public rt::EventDispatcher {
 public:
  // `device` is TrackingConfig's `initData`. Raises an error when it can't work with that.
  virtual void init(std::string_view appId, std::string_view appVersion, const rt::Value& device) = 0;
  // What is told from now on happened then, in milliseconds since 1970; 0 for what happens as it is told.
  virtual void setTime(int64_t /*epochMilliseconds*/) {}
  virtual void startSession() = 0;
  virtual void endSession() = 0;
  virtual void trackEvent(std::string_view id, const rt::Value& values) = 0;
  virtual void trackMTX(std::string_view productId, const rt::Value& values) = 0;
  virtual void flush() = 0;
};

}  // namespace match
