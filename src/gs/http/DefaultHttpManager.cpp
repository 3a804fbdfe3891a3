/*
 * Sends requests over the runtime's network and reports the outcome to the HttpRequest. load
 * copies the request into the network's form, then lets a timer and the answer race for a shared
 * Transfer: the first to take the request out of it reports, the other finds it empty and does
 * nothing.
 */
#include "gs/http/DefaultHttpManager.h"

#include "gs/core/APIError.h"
#include "gs/di/Service.h"
#include "runtime/system/Http.h"

namespace gs {
namespace {

// In milliseconds.
constexpr double TIMEOUT = 10000;
constexpr size_t LARGEST_ANSWER = 8 << 20;

rt::HttpRequest::Method methodOf(const std::string& name) {
  using Method = rt::HttpRequest::Method;
  // Names must match exactly, so "get" throws, and load then ends before a timer or a transfer
  // exists.
  for (const auto& [known, method] :
       {std::pair("GET", Method::get), {"POST", Method::post}, {"HEAD", Method::head}})
    if (name == known) return method;
  throw APIError("Invalid HTTP method specified");
}

}  // namespace

// Whatever ends it first is its outcome.
struct DefaultHttpManager::Transfer : rt::Object {
  explicit Transfer(rt::Ref<HttpRequest> request) : request(std::move(request)) {}
  // Gives the request once; later calls get null.
  rt::Ref<HttpRequest> take() { return std::exchange(request, nullptr); }

  rt::Ref<HttpRequest> request;
  SystemServices::TimerId timer = 0;
};

const rt::Class& DefaultHttpManager::type() {
  static const rt::Class& type = service<DefaultHttpManager, Environment, SystemServices, Debug, Runtime>(
      "com.orvo.gs.http.DefaultHttpManager");
  return type;
}
RT_CLASS(DefaultHttpManager)

DefaultHttpManager::DefaultHttpManager(rt::Ref<Environment> environment, rt::Ref<SystemServices> system,
                                       rt::Ref<Debug> debug, rt::Ref<Runtime> runtime)
    : _system(std::move(system)),
      _debug(std::move(debug)),
      _runtime(std::move(runtime)),
      _timeout(environment->startupInfo()["http"]["timeout"].number()) {
  // Zero or less in the startup info means the default.
  if (_timeout <= 0) _timeout = TIMEOUT;
}

void DefaultHttpManager::load(rt::Ref<HttpRequest> request) {
  rt::HttpRequest sent;
  sent.method = methodOf(request->method);
  sent.url = request->url;
  for (const auto& [name, value] : request->headers.members())
    sent.headers.emplace_back(name, rt::toText(value));
  // An object is sent as a form, other values as text; a body that counts as false is left out.
  if (request->body.isObject())
    sent.body = rt::formBody(request->body);
  else if (request->body)
    sent.body = rt::toText(request->body);
  if (!request->contentType.empty()) sent.headers.emplace_back("Content-Type", request->contentType);

  const auto transfer = rt::make<Transfer>(request);
  if (_debug->getDebug(DebugFlags::FAKE_OFFLINE)) {
    // Reported from a timer, not from within load. take needs no test for null, as nothing else
    // shares this transfer.
    _system->setTimeout(*this, 0, [transfer] { transfer->take()->onError(HttpError("Load Error", 0)); });
    return;
  }
  // A positive timeout of the request wins over the general one. With 10000 the idle limit below
  // is 2 * 10000 / 1000 = 20 seconds.
  const double timeout = request->timeout > 0 ? request->timeout : _timeout;
  // The network gives up later: what is late may still arrive, only nobody waits for it.
  sent.idleSeconds = 2 * timeout / 1000;
  sent.largest = LARGEST_ANSWER;
  // Started before the request is sent, so the timer's id is stored by the time an answer clears
  // it.
  transfer->timer = _system->setTimeout(*this, timeout, [transfer] {
    if (const auto late = transfer->take()) late->onError(TimeoutHttpError("Request timeout", 0));
  });
  _runtime->system.http.send(std::move(sent), *this, [this, transfer](const rt::HttpAnswer& answer) {
    const rt::Ref<HttpRequest> waiting = transfer->take();
    if (!waiting) return;
    _system->clearTimeout(transfer->timer);
    // Told ahead of the outcome, also when that is an error.
    if (answer.status > 0) waiting->onHttpStatus(answer.status);
    if (answer.error == rt::HttpAnswer::refused) {
      SecurityHttpError error("Security Error", answer.status);
      error.eventText = answer.message;
      error.errorId = answer.error;
      waiting->onError(error);
    } else if (answer.error != rt::HttpAnswer::none) {
      IOHttpError error("I/O Error", answer.status);
      error.eventText = answer.message;
      error.errorId = answer.error;
      waiting->onError(error);
    } else if (answer.status == 200 || answer.status == 201) {
      rt::Value headers = rt::Value::object();
      for (const auto& [name, value] : answer.headers) headers.set(name, value);
      waiting->onSuccess({answer.status, answer.body, headers});
    } else {
      // Other success codes end here as well, such as 204.
      waiting->onError(HttpError("General HTTP Error", answer.status));
    }
  });
}

}  // namespace gs
