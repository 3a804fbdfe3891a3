#include "gs/connection/BackendConnection.h"

#include <algorithm>

#include "gs/di/Service.h"
#include "runtime/core/Failure.h"

namespace gs {
namespace {

constexpr double RETRY_MS = 5000;

rt::Value outcomeOf(const rt::Value& record) {
  const rt::Value& result = record["_networkResult"];
  const rt::Value& error = record["_error"];
  rt::Value outcome =
      rt::Value::object({{"success", !error}, {"statusCode", record["_statusCode"].integer()}});
  outcome.set("networkResult", result.isNone() ? rt::Value(NetworkResult::UNKNOWN) : result);
  if (!error) {
    outcome.set("params", record);
  } else {
    outcome.set("networkMessage", record["_networkMessage"]);
    outcome.set("error", error);
  }
  return outcome;
}

}  // namespace

const rt::Class& BackendConnection::type() {
  static const rt::Class& type = service<BackendConnection, SystemServices, Backend, OOBManager, TimerWorker>(
      "com.orvo.gs.connection.BackendConnection");
  return type;
}
RT_CLASS(BackendConnection)

BackendConnection::BackendConnection(rt::Ref<SystemServices> system, rt::Ref<Backend> backend,
                                     rt::Ref<OOBManager> oob, rt::Ref<TimerWorker> worker)
    : _system(std::move(system)),
      _backend(std::move(backend)),
      _oob(std::move(oob)),
      _worker(std::move(worker)) {
  _backend->setDelegate(this);
  _worker->setDelegate(this);
}

void BackendConnection::onDispose() {
  _backend->setDelegate(nullptr);
  _worker->setDelegate(nullptr);
  _worker->dispose();
  _queue.clear();
  Connection::onDispose();
}

uint32_t BackendConnection::post(std::string_view name, rt::Value params, Callback callback, int timeoutMs,
                                 bool deferOOB) {
  if (isDisposed()) return 0;
  _oob->processRequest(params);
  Request request;
  request.id = ++_lastId;
  request.name = name;
  request.params = std::move(params);
  request.callback = std::move(callback);
  request.timeoutMs = timeoutMs;
  request.deferOOB = deferOOB;
  _queue.push_back(std::move(request));
  _worker->notify();
  return _lastId;
}

void BackendConnection::cancel(uint32_t id) {
  _backend->cancelRequest(id);
  const Request request = take(id);
  if (request.id != 0) _oob->processFailure(request.params);
}

// What is under way needs no work: its answer comes by itself.
bool BackendConnection::hasWork(TimerWorker&) {
  return std::any_of(_queue.begin(), _queue.end(), [](const Request& each) { return each.isPending; });
}

void BackendConnection::doWork(TimerWorker&) {
  if (_backend->isConnected()) {
    sendPendingRequests();
    resume(0);
    return;
  }
  rt::Weak<BackendConnection> self(this);
  _backend->connect(
      [self] {
        if (self) self->resume(0);
      },
      [self](const std::string& reason) {
        if (!self) return;
        self->_logger.debug("connectErrorCallback(%s), retrying in 5s", reason);
        self->resume(RETRY_MS);
      });
}

void BackendConnection::resume(double delayMs) {
  if (_worker->waiting()) _worker->resume(delayMs);
}

void BackendConnection::sendPendingRequests() {
  // The backend may call back while it takes one.
  std::vector<BackendRequest> due;
  for (Request& each : _queue) {
    if (!std::exchange(each.isPending, false)) continue;
    _logger.debug("RequestSend: q=%s r=%s %s", _queue.size(), each.id, each.name);
    _system->clearTimeout(each.timer);
    if (each.timeoutMs > 0) {
      each.timer = _system->setTimeout(*this, each.timeoutMs, [this, id = each.id] { onTimeout(id); });
    }
    due.push_back(each);
  }
  for (const BackendRequest& each : due) _backend->sendRequest(each);
}

BackendConnection::Request BackendConnection::take(uint32_t id) {
  const auto found =
      std::find_if(_queue.begin(), _queue.end(), [id](const Request& each) { return each.id == id; });
  if (found == _queue.end()) return {};
  Request request = std::move(*found);
  _queue.erase(found);
  _system->clearTimeout(request.timer);
  return request;
}

// An error of whoever asked must not keep the others from their part of the answer.
void BackendConnection::answer(const Request& request, const rt::Value& outcome) {
  if (!request.callback) return;
  rt::Failure::guard("an answer of the server", [&] { request.callback(outcome); });
}

// Whoever hears that it has failed may ask again.
void BackendConnection::onTimeout(uint32_t id) {
  _backend->cancelWaiting(id);
  const Request request = take(id);
  _logger.debug("requestTimeout(): q=%s r=%s %s", _queue.size(), id, request.name);
  _oob->processFailure(request.params);
  answer(request, rt::Value::object(
                      {{"timeout", true}, {"networkResult", NetworkResult::TIMEOUT}, {"statusCode", 0}}));
}

void BackendConnection::onResponse(uint32_t requestId, const rt::Value& record) {
  const Request request = take(requestId);
  if (request.id == 0) {
    _logger.debug("onResponse(): q=%s i=%s r=gone, ignoring...", _queue.size(), requestId);
    return;
  }
  _logger.debug("onResponse(): q=%s i=%s r=%s", _queue.size(), requestId, request.name);
  const auto shareAnswer = [&] {
    if (record["_error"]) _oob->processFailure(request.params);
    _oob->processResponse(record);
  };
  if (!request.deferOOB) shareAnswer();
  // Whoever hears the answer may end the library.
  const rt::Ref<BackendConnection> keep(this);
  answer(request, outcomeOf(record));
  if (request.deferOOB && !isDisposed()) shareAnswer();
}

void BackendConnection::onDisconnect() {
  _logger.debug("onDisconnect(): c=%s q=%s reconnecting...", _backend->isConnected(), _queue.size());
  for (Request& each : _queue) each.isPending = true;
  _worker->restart();
}

}  // namespace gs
