#pragma once

#include "gs/services/AsyncOpManager.h"
#include "gs/services/MetricsService.h"
#include "gs/services/PromotionServices.h"
#include "gs/system/SystemServices.h"

namespace gs {

// Services that do nothing, for a game that runs without them.

class NullMetricsService : public MetricsService {
 public:
  static const rt::Class& type();
  void gauge(std::string_view, const rt::Value&) override {}
  void counter(std::string_view, double) override {}
  void start() override {}
  void stop() override {}
  bool running() const override { return false; }
  void clear() override {}
  rt::Value summary() const override { return rt::Value::list(); }
  void startBenchmark(std::string_view) override {}
  int32_t endBenchmark(std::string_view) override { return -1; }
};

// Ads are allowed: nobody has forbidden them.
class NullCCPAService : public CCPAService {
 public:
  static const rt::Class& type();
  bool showAds() const override { return true; }
  std::vector<std::string> ids() const override { return _ids; }
  void setIds(const std::vector<std::string>& ids) override { _ids = ids; }

 private:
  std::vector<std::string> _ids;
};

class NullCustomerRelationshipManager : public CustomerRelationshipManager {
 public:
  static const rt::Class& type();
  rt::Value checkForEvent(std::string_view) override { return nullptr; }
  bool isEventAvailable(std::string_view) override { return false; }
  std::vector<std::string> getAvailableTriggers() const override { return {}; }
};

class NullAnalytics : public Analytics {
 public:
  static const rt::Class& type();
  void trackEvent(std::string_view, const rt::Value&) override {}
  void trackMTX(const MTXTrackingData&) override {}
};

// Answers each operation with "_error": whoever waits for an answer goes on.
class NullAsyncOpManager : public AsyncOpManager {
 public:
  static const rt::Class& type();
  explicit NullAsyncOpManager(rt::Ref<SystemServices> system) : _system(std::move(system)) {}
  rt::Ref<AsyncOpHandler> asyncOp(std::string_view name, const rt::Value& params, Callback callback) override;

 private:
  rt::Ref<SystemServices> _system;
};

}  // namespace gs
