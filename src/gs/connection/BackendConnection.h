#pragma once

#include <vector>

#include "gs/backend/Backend.h"
#include "gs/connection/Connection.h"
#include "gs/connection/OOBManager.h"
#include "gs/core/Logger.h"
#include "gs/system/TimerWorker.h"

namespace gs {

// The queue of requests. Each waits until the backend can take it and leaves when it is answered, cancelled
// or out of time; a late answer is dropped.
class BackendConnection : public Connection, public BackendDelegate, public WorkerDelegate {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  BackendConnection(rt::Ref<SystemServices> system, rt::Ref<Backend> backend, rt::Ref<OOBManager> oob,
                    rt::Ref<TimerWorker> worker);

  uint32_t post(std::string_view name, rt::Value params, Callback callback, int timeoutMs = 0,
                bool deferOOB = false) override;
  void cancel(uint32_t id) override;
  std::string clientId() const override { return _backend->clientId(); }

  void onResponse(uint32_t requestId, const rt::Value& record) override;
  void onDisconnect() override;

  bool hasWork(TimerWorker& worker) override;
  void doWork(TimerWorker& worker) override;

 protected:
  void onDispose() override;

 private:
  struct Request : BackendRequest {
    Callback callback;
    int timeoutMs = 0;
    bool deferOOB = false;
    bool isPending = true;
    SystemServices::TimerId timer = 0;
  };

  void resume(double delayMs);
  void sendPendingRequests();
  void onTimeout(uint32_t id);
  // Takes it off the queue; one without a callback when it has gone.
  Request take(uint32_t id);
  static void answer(const Request& request, const rt::Value& outcome);

  rt::Ref<SystemServices> _system;
  rt::Ref<Backend> _backend;
  rt::Ref<OOBManager> _oob;
  rt::Ref<TimerWorker> _worker;
  std::vector<Request> _queue;
  uint32_t _lastId = 0;
  Logger _logger{"com.orvo.gs.connection.BackendConnection"};
};

}  // namespace gs
