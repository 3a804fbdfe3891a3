#pragma once

#include <map>

#include "gs/async/AsyncOpFilter.h"
#include "gs/connection/Connection.h"
#include "gs/core/Debug.h"
#include "gs/ops/ClassFactory.h"
#include "gs/services/AsyncOpManager.h"

namespace gs {

// Sends operations to the server, unless an answer to the same question is still good. The descriptor's
// "asyncOps" say for each how long to wait ("timeout", in milliseconds), and for how many seconds its answer
// holds ("maxAge") or may serve when there is no other ("maxStale"). Too many at once are refused.
class DefaultAsyncOpManager : public AsyncOpManager {
 public:
  static constexpr std::string_view DDOS_FILTERED = "DDoS Filtered";
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  DefaultAsyncOpManager(rt::Ref<Environment> environment, rt::Ref<Debug> debug,
                        rt::Ref<Connection> connection, rt::Ref<SystemServices> system,
                        rt::Ref<Configuration> configuration);

  rt::Ref<AsyncOpHandler> asyncOp(std::string_view name, const rt::Value& params = nullptr,
                                  Callback callback = {}) override;

 private:
  struct Operation {
    std::string name;
    rt::Value params;
    Callback callback;
    // Of the same question.
    std::string key;
    rt::Value spec;
  };
  struct Cached {
    double time = 0, age = 0, stale = 0;
    rt::Value outcome;
  };

  rt::Ref<AsyncOpHandler> later(std::function<void()> call, bool canBeCancelled);
  void runHere(const Operation& operation);
  rt::Ref<AsyncOpHandler> send(const Operation& operation);
  void answer(const Operation& operation, const rt::Value& outcome, bool isCached);
  rt::Value answerOf(const Operation& operation, const rt::Value& outcome, bool isCached);
  // None when it's older than that many seconds.
  const Cached* cached(const std::string& key, double age) const;
  double age(const Cached& cached) const;

  rt::Ref<Debug> _debug;
  rt::Ref<Connection> _connection;
  rt::Ref<SystemServices> _system;
  ClassFactory _opFactory;
  rt::Ref<AsyncOpAntiDDoS> _filter;
  std::map<std::string, Cached> _cache;
  Logger _logger{"com.orvo.gs.async.DefaultAsyncOpManager"};
};

}  // namespace gs
