#pragma once

#include "features/tracking/AnalyticsClient.h"

namespace match {

// Tells everything to the log, and to the analysts' server as well. Payments go to the revenue server, which
// the game's services know.
class AnalyticsRelay final : public AnalyticsClient {
 public:
  AnalyticsRelay(rt::Ref<AnalyticsClient> log, rt::Ref<AnalyticsClient> server)
      : _log(std::move(log)), _server(std::move(server)) {}

  void init(std::string_view appId, std::string_view appVersion, const rt::Value& device) override;
  void setTime(int64_t epochMilliseconds) override;
  void startSession() override;
  void endSession() override;
  void trackEvent(std::string_view id, const rt::Value& values) override;
  void trackMTX(std::string_view productId, const rt::Value& values) override;
  void flush() override;

 private:
  rt::Ref<AnalyticsClient> _log;
  // None without an address, or when it can't work with this device.
  rt::Ref<AnalyticsClient> _server;
};

}  // namespace match
