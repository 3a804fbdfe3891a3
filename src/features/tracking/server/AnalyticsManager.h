#pragma once

#include <functional>
#include <set>
#include <string>
#include <vector>

#include "features/tracking/AnalyticsClient.h"
#include "features/tracking/server/AnalyticsLoaders.h"
#include "runtime/core/Timers.h"

namespace match {

// The analysts' session has begun; the data are its id.
struct AnalyticsEvent {
  static constexpr std::string_view EVENT_SESSION_ID_AVAILABLE = "EVENT_SESSION_ID_AVAILABLE";
};

// The analysts' own client. At its start it asks the server what it wants to hear of; until that is known
// everything waits. Events go in batches, payments at once.
class AnalyticsManager final : public AnalyticsClient {
 public:
  static constexpr const char* VERSION = "1.8.6";
  // By this name the services find it.
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // `url` leads to the server: by https, or to this machine.
  AnalyticsManager(rt::System& system, rt::Timers& timers, const std::string& url);
  ~AnalyticsManager() override;

  void init(std::string_view appId, std::string_view appVersion, const rt::Value& device) override;
  void setTime(int64_t epochMilliseconds) override { _time = epochMilliseconds; }
  void startSession() override;
  void endSession() override;
  void trackEvent(std::string_view id, const rt::Value& values) override;
  // Adds the members of `cumulativeList` to an event that waits, if one of that id has the same members of
  // `keyList`. Both are names with commas between them.
  void trackCumulativeEvent(std::string_view id, const rt::Value& values, std::string_view keyList,
                            std::string_view cumulativeList);
  void trackMTX(std::string_view productId, const rt::Value& values) override;
  void flush() override { _loaders->innerTrackEvent(); }

  // In seconds; 0 before the first.
  int32_t getSessionId() const { return _sessionStart; }
  // Under which the analysts know this device's first player.
  std::string getOrigId() const { return _helper ? _helper->getRealUserId() : std::string(); }
  const std::string& httpProtocol() const { return _protocol; }
  void setHttpProtocol(std::string_view protocol) { _protocol = protocol; }

 private:
  std::string baseUrl() const { return _protocol + "://" + _host; }
  void askForServers(int tries);
  void readSettings(const rt::Value& data);
  void finishInit();
  // Runs the call now, or when the server has said what it wants.
  bool isHeld(std::function<void()> call);
  // An event that may be told: none for a payment, or what nobody wants to hear of.
  bool isWanted(std::string_view id, const rt::Value& values);
  void requireSession(const char* message) const;
  double now() const;
  double nextEventTime();

  rt::System& _system;
  rt::Timers& _timers;
  std::string _protocol, _host;
  rt::Ref<AnalyticsLoaders> _loaders;
  rt::Ref<PlatformHelper> _helper;
  std::string _appId, _appVersion, _bundleId;
  bool _isInitFinished = false, _isSessionStarted = false, _isDenied = false;
  int _cacheLimit = 5;
  std::set<std::string, std::less<>> _deniedIds;
  int32_t _sessionStart = 0;
  // Of what is told now; 0 for the present.
  int64_t _time = 0;
  int64_t _lastEventTime = 0;
  // What came too early, each with its time.
  std::vector<std::pair<int64_t, std::function<void()>>> _early;
};

}  // namespace match
