#pragma once

#include <cstdint>
#include <string_view>

#include "runtime/core/Object.h"
#include "runtime/core/Value.h"

namespace gs {

// Counts, gauges and stopwatches for developers.
class MetricsService : public rt::Object {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.metrics.MetricsService";

  virtual void gauge(std::string_view name, const rt::Value& value) = 0;
  virtual void counter(std::string_view name, double increment) = 0;
  virtual void start() = 0;
  virtual void stop() = 0;
  virtual bool running() const = 0;
  virtual void clear() = 0;
  virtual rt::Value summary() const = 0;
  virtual void startBenchmark(std::string_view name) = 0;
  virtual int32_t endBenchmark(std::string_view name) = 0;
};

}  // namespace gs
