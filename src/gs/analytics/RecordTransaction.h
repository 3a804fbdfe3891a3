#pragma once

#include "gs/analytics/MTXInternalTrackingData.h"
#include "gs/core/Logger.h"
#include "gs/http/HttpManager.h"

namespace gs {

// The revenue server's address: https, whatever it says, unless it lies on this machine.
class AnalyticsServerUrl {
 public:
  explicit AnalyticsServerUrl(std::string_view url) { ChangeUrl(url); }
  const std::string& GetURL() const { return _url; }
  const std::string& ChangeUrl(std::string_view url);

 private:
  std::string _url;
};

// Brings each report to the revenue server. One that fails is sent once more, unless it was only late; then
// it is forgotten.
class RecordTransaction : public rt::Object {
 public:
  RecordTransaction(rt::Ref<HttpManager> http, std::string_view server)
      : _http(std::move(http)), _server(server) {}
  void send(const MTXInternalTrackingData& report, bool fromRetry = false);

 private:
  rt::Ref<HttpManager> _http;
  AnalyticsServerUrl _server;
  Logger _logger{"com.orvo.gs.analytics.RecordTransaction"};
};

}  // namespace gs
