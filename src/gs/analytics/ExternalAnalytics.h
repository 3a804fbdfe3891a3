#pragma once

#include "gs/analytics/RecordTransaction.h"
#include "gs/services/PromotionServices.h"

namespace gs {

// Hands the library's events to the game's own analytics, which it finds by name, and reports payments to the
// revenue server. The descriptor's "analytics" have the "id" under which the analysts know the game, and the
// server's address, "revenue".
class ExternalAnalytics : public Analytics {
 public:
  // The class that the game has registered, with the static operations "sharedInstance", "trackEvent" and
  // "getSessionId".
  static constexpr std::string_view MANAGER = "Analytics.AnalyticsManager";

  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  ExternalAnalytics(rt::Ref<DeviceOnlyPersistence> persistence, rt::Ref<Environment> environment,
                    rt::Ref<SystemServices> system, rt::Ref<HttpManager> http, rt::Ref<StateManager> state);

  void trackEvent(std::string_view id, const rt::Value& values) override;
  void trackMTX(const MTXTrackingData& record) override;

 private:
  rt::Value forward(std::string_view operation, const rt::Value::List& arguments = {}) const;

  rt::Ref<SystemServices> _system;
  rt::Ref<StateManager> _state;
  std::string _id;
  rt::Ref<RecordTransaction> _sender;
  rt::Ref<PlatformHelper> _helper;
  const rt::Class* _manager = nullptr;
  Logger _logger{"com.orvo.gs.analytics.ExternalAnalytics"};
};

}  // namespace gs
