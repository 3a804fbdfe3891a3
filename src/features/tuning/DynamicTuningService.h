#pragma once

#include <functional>
#include <map>

#include "features/tuning/DtsConfig.h"
#include "runtime/core/Timers.h"
#include "runtime/system/Http.h"

namespace match {

// What came of a question to the tuning service, and what the analysts want to know of it.
struct FunctionResponse {
  static constexpr std::string_view SERVICE = "SERVICE", CACHE = "CACHE", DEFAULT = "DEFAULT";

  // By name. From the service, from an earlier answer, or the caller's own defaults.
  rt::Value returnValue;
  std::string_view returnMethod;
  std::string RequestUuid;
  rt::Value AnalyticsObject;
};

struct FunctionRequest {
  static std::string createUID();

  std::string functionName;
  // Runs once, possibly before the call that asked returns.
  std::function<void(const FunctionResponse&)> onComplete;
  // What holds when the service can't answer. It may only say something about just these.
  rt::Value defaultValues = rt::Value::object();
  rt::Value clientValues = rt::Value::object();
  // An earlier answer for the same function and identifier will do.
  bool returnCachedValueForFunctionIfExists = false;
  // Without one the answer isn't kept for others.
  std::string cacheIdentifier;
  // This answer takes the place of the one that is kept.
  bool cacheOverride = false;
  std::string uuid = createUID();
};

// Asks a server how to tune the game for this player. Whatever goes wrong on the way, the caller gets an
// answer: its own defaults. It knows nothing of levels.
class DynamicTuningService : public rt::Object {
 public:
  // What the server is told of us.
  struct Identity {
    std::string gameId, ziru, deviceId;
  };
  DynamicTuningService(rt::Timers& timers, rt::Http& http, const Identity& identity, const DtsConfig& config);

  void requestFunctionEvaluation(FunctionRequest request);
  // An empty one when that request hasn't been answered.
  FunctionResponse tryGetValueFromResponseCacheFromUUID(const std::string& uuid) const;
  bool dtsFunctionIsEnabled(std::string_view functionName) const;
  std::string getFunctionNameForTrigger(const std::string& triggerName) const;
  bool isEnabled() const;

 private:
  void send(const FunctionRequest& request);
  void answer(const std::string& uuid, const rt::Value& entry);
  void deliver(const FunctionRequest& request, const FunctionResponse& response);
  FunctionResponse build(const FunctionRequest& request, const rt::Value& entry) const;

  rt::Timers& _timers;
  rt::Http& _http;
  const DtsConfig _config;
  rt::Value _identifiers;
  struct Pending {
    FunctionRequest request;
    rt::Timers::Id timeout = 0;
    rt::Http::Id load = 0;
  };
  std::map<std::string, Pending> _pending;
  std::map<std::string, FunctionResponse> _answers, _kept;
};

}  // namespace match
