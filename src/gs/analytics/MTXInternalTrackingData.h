#pragma once

#include "gs/analytics/MTXTrackingData.h"
#include "gs/analytics/PlatformHelper.h"
#include "gs/system/SystemServices.h"

namespace gs {

// The analysts' session in which something was bought, known by the second of its start.
class BaseSession {
 public:
  std::string id() const { return std::to_string(static_cast<int32_t>(_start / 1000)); }
  std::string appId;

 protected:
  // In milliseconds since 1970.
  explicit BaseSession(double start) : _start(start) {}

 private:
  double _start;
};
struct ExternalSession : BaseSession {
  explicit ExternalSession(double start) : BaseSession(start) {}
};

// The report of a payment: who has paid, when, and which of the revenue server's pages hears of it.
class MTXInternalTrackingData {
 public:
  // An APIError for a platform without a store.
  MTXInternalTrackingData(const MTXTrackingData& record, const BaseSession& session, SystemServices& system,
                          const PlatformHelper& helper, const StateManager& state);

  bool isValid() const;
  // The fields of its form; an APIError for one that isn't valid.
  rt::Value generateRequestParams() const;

  const MTXTrackingData record;
  const std::string appId, sessionId;
  const int32_t userDttm;
  const std::string advertisingId;
  std::string marketId;
  // Below the server's address.
  std::string path;

 private:
  rt::Value _platform = rt::Value::object();
};

}  // namespace gs
