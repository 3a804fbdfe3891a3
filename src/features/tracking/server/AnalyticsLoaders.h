#pragma once

#include <vector>

#include "features/tracking/server/AnalyticsSharedObject.h"
#include "features/tracking/server/PlatformHelper.h"
#include "runtime/core/Clock.h"

namespace match {

// One thing to be told: an event, or a product that was paid for, and what is known of it.
struct Events {
  std::string id;
  rt::Value values;
};

// Brings sessions, events and payments to the analysts' server. What doesn't arrive is sent again as soon as
// something else has got there. Who comes back within a minute goes on in the same session.
class AnalyticsLoaders final : public rt::Object {
 public:
  // In bytes.
  static constexpr size_t LARGEST_ANSWER = 1 << 20;

  AnalyticsLoaders(rt::System& system, const rt::Clock& clock)
      : _system(system), _clock(clock), _store(rt::make<AnalyticsSharedObject>(system)) {}

  // `urlValues`: "appId", "currentTime", "url", "userId" and "library_cd"; `jsonVal` are the session's facts.
  void startSessionLoader(const rt::Value& urlValues, const rt::Value& jsonVal);
  void endSessionLoader(const rt::Value& urlValues, const rt::Value& jsonVal);

  void addEvent(const Events& event) { _queue.push_back(event); }
  std::vector<Events>& getEventsTracked() { return _queue; }
  // All events that wait, in one request.
  void innerTrackEvent();
  // A payment, at once.
  void trackMTXLoader(const std::string& productId, const rt::Value& values);
  // Where the store doesn't report it itself.
  void recordTransaction(const std::string& productId, const rt::Value& payment);

  // So many events go together.
  void setMaxEvents(int count) { _maxEvents = count; }
  // The session is the last one, resumed.
  bool getSessionRecord() const { return _isResumed; }
  void setPlatformHelper(PlatformHelper& helper) { _helper = &helper; }

 private:
  // What a request carries, and where it's kept until it has arrived.
  struct Batch {
    rt::Value fields = rt::Value::object();
    rt::Value::List records;
    AnalyticsSharedObject::Keys keys;
  };

  void post(double time, const Batch& batch, bool isAgain = false);
  // Keeps what is new before it goes.
  void postNew(double time, Batch& batch);
  // A page of what has waited. The next one follows as long as anything gets through.
  void resend();
  void addEvent(Batch& batch, const rt::Value& record, int number) const;
  void addSession(Batch& batch, const rt::Value& record) const;
  void addTransaction(Batch& batch, const rt::Value& record);
  void sendSession(std::string_view type, double time, const rt::Value& jsonVal);
  int32_t now() const { return static_cast<int32_t>(_clock.epochMilliseconds() / 1000); }

  rt::System& _system;
  const rt::Clock& _clock;
  rt::Ref<AnalyticsSharedObject> _store;
  rt::Ref<PlatformHelper> _helper;
  std::vector<Events> _queue;
  std::string _url, _appId, _userId, _ziru, _libraryVersion;
  // Sessions are known by the second of their start.
  int32_t _sessionId = 0, _lastSessionId = 0, _lastEnd = 0;
  bool _isResumed = false;
  int _counter = 0, _maxEvents = 5;
  // Requests under way with what has waited, and whether any has arrived since the last of them began.
  int _resending = 0;
  bool _hasArrived = false;
};

}  // namespace match
