/*
 * Carries requests to the game's server by HTTP POST and hands the outcomes to the delegate as
 * records. The login goes out with a request and not with connect; until an answer of status 200
 * leaves a client id, _isAuthenticated is false and further requests wait in _waiting. Answers run
 * through onAnswer, which sorts out failed trips, and onReply, which reads id, status and body;
 * deliver then releases the waiting ones and calls the delegate. _loads holds what is on its way,
 * for cancelling and to tell whether a login is out.
 */
#include "gs/backend/HttpBackend.h"

#include <strings.h>

#include "gs/connection/Connection.h"
#include "gs/core/APIError.h"
#include "gs/core/URL.h"
#include "gs/di/Service.h"
#include "gs/system/PlatformUtils.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "runtime/system/Compression.h"

namespace gs {
namespace {

// Measured on the JSON text before packing: 199 bytes go out plain, 200 go out as gzip.
constexpr size_t LEAST_PACKED = 200;
constexpr size_t LARGEST_ANSWER = 8 << 20;
constexpr const char* CLIENT_ID = "X-GS-ClientId";

// Where no headers came through, the body may hold them.
std::string clientIdIn(const rt::HttpAnswer& answer, const rt::Value& body) {
  // Headers that did come through settle it: without an id among them the result is empty, and
  // "_h" isn't looked at.
  if (!answer.headers.empty()) return answer.header("x-gs-clientid");
  for (const auto& [name, value] : body["_h"].members()) {
    if (strcasecmp(name.c_str(), CLIENT_ID) == 0) return rt::toText(value);
  }
  return {};
}

}  // namespace

const rt::Class& HttpBackend::type() {
  static const rt::Class& type =
      service<HttpBackend, Environment, SystemServices, DeviceOnlyPersistence, Runtime>(
          "com.orvo.gs.backend.HttpBackend");
  return type;
}
RT_CLASS(HttpBackend)

HttpBackend::HttpBackend(rt::Ref<Environment> environment, rt::Ref<SystemServices> system,
                         rt::Ref<DeviceOnlyPersistence> persistence, rt::Ref<Runtime> runtime)
    : KnownBackend(std::move(persistence)), _system(std::move(system)), _runtime(std::move(runtime)) {
  const rt::Value settings = readSettings(*environment);
  _baseUrl = settings["baseUrl"].text();
  // Comes before buildLogin, which copies the id of the earlier run into X-GS-Last-ClientId.
  recoverClientId();
  buildLogin(settings);
  if (!URL::isPrivate(_baseUrl)) {
    _logger.error("The server isn't asked: its address is open to listeners");
  } else if (PlatformUtils::isMobile()) {
    _checker = rt::make<ConnectionChecker>(_runtime, _baseUrl);
    _checker->on(CONNECTION_STATUS_CHANGED, *this,
                 [this](rt::Event& event) { dispatchEventWith(event.type(), false, event.data()); });
    _checker->performInitialCheck();
  }
}

rt::Value HttpBackend::readSettings(const Environment& environment) const {
  const rt::Value& descriptor = environment.startupInfo();
  rt::Value settings = descriptor["http"].isObject() ? descriptor["http"] : rt::Value::object();
  if (!settings["url"]) settings.set("url", "http://localhost:7080/gs/");
  if (!settings["gameId"]) settings.set("gameId", descriptor["gameId"]);
  if (!settings["deviceId"]) settings.set("deviceId", _system->deviceIdentifier());
  if (!settings["gameId"]) throw APIError("Missing gameId");
  // Nothing is put between the two, so "url" has to end in a slash: one ending in "/gs/" with the
  // gameId "farm" gives "/gs/farm/", to which sendRequest adds the request's name.
  settings.set("baseUrl", rt::toText(settings["url"]) + rt::toText(settings["gameId"]) + "/");
  return settings;
}

void HttpBackend::buildLogin(const rt::Value& settings) {
  const auto add = [this](const char* name, const rt::Value& value) {
    if (value) _login.emplace_back(name, rt::toText(value));
  };
  add("X-GS-User", settings["user"]);
  add("X-GS-Password", settings["password"]);
  add("X-GS-Last-ClientId", clientId());
  add("X-GS-DeviceId", settings["deviceId"]);
}

void HttpBackend::connect(Connected success, Failed) {
  // Succeeds without asking the server and never calls Failed; a bad login shows first in the
  // answer to a request.
  _system->setTimeout(*this, 0, std::move(success));
}

void HttpBackend::sendRequest(const BackendRequest& request) {
  if (!URL::isPrivate(_baseUrl)) {
    _system->setTimeout(*this, 0, [this, id = request.id] {
      deliver(id, rt::Value::object({{"_error", "The server's address is open to listeners"}}),
              NetworkResult::CONNECT_FAILURE, 0);
    });
    return;
  }
  // Whoever comes without an id is given a new account. Two at once would get two, and lose what is on one.
  if (!_isAuthenticated && !_loads.empty()) return _waiting.push_back(request);
  rt::HttpRequest load;
  load.url = _baseUrl + request.name;
  load.method = rt::HttpRequest::Method::post;
  load.headers = _isAuthenticated ? Headers{{CLIENT_ID, clientId()}} : _login;
  load.headers.emplace_back("Content-Type", "application/json");
  load.largest = LARGEST_ANSWER;
  load.body = rt::writeJson(request.params);
  if (load.body.size() >= LEAST_PACKED) {
    load.body = rt::gzipPack(load.body);
    load.headers.emplace_back("Content-Encoding", "gzip");
  }
  // The request is copied along so that onReply can send it again, and knownById keeps how it went
  // out, as _isAuthenticated may change before the answer.
  _loads[request.id] = _runtime->system.http.send(
      std::move(load), *this, [this, request, knownById = _isAuthenticated](const rt::HttpAnswer& answer) {
        // Has to go first: onReply may send the request again as a login, and its own old entry
        // would make it wait for itself.
        _loads.erase(request.id);
        onAnswer(request, knownById, answer);
      });
}

void HttpBackend::sendWaiting() {
  // The queue is emptied before the loop because sendRequest may fill it again. If a login failed
  // with three waiting, the first goes out as the next login and two go back in.
  for (const BackendRequest& each : std::exchange(_waiting, {})) sendRequest(each);
}

void HttpBackend::cancelWaiting(uint32_t id) {
  std::erase_if(_waiting, [id](const BackendRequest& each) { return each.id == id; });
}

void HttpBackend::cancelRequest(uint32_t id) {
  cancelWaiting(id);
  const auto load = _loads.find(id);
  if (load == _loads.end()) return;
  _runtime->system.http.cancel(load->second);
  _loads.erase(load);
  // The cancelled load may have been the login that the others wait for, and no answer will come
  // now to release them.
  sendWaiting();
}

void HttpBackend::onAnswer(const BackendRequest& request, bool knownById, const rt::HttpAnswer& answer) {
  if (answer.error == rt::HttpAnswer::none) {
    // Arms the warning below: after an answer, the next unreachable server is logged as a warning,
    // further ones only as info.
    _isReached = true;
    if (_checker) _checker->notifyStatusChange(true);
    return onReply(request, knownById, answer);
  }
  std::string message;
  if (answer.error == rt::HttpAnswer::refused) {
    message = sprintf("%s - %s", answer.status, answer.message);
  } else {
    if (_checker) _checker->notifyStatusChange(false);
    message = answer.error == rt::HttpAnswer::unreachable ? sprintf("Server unreachable (%s)", answer.message)
              : answer.status == 0                        ? answer.message
                                   : sprintf("HTTP %s: %s", answer.status, answer.message);
  }
  // A player without net is news only once.
  if (answer.error != rt::HttpAnswer::unreachable || std::exchange(_isReached, false))
    rt::logWarning("no answer from the game's server: ", message);
  _logger.info("onIoError(%s)", message);
  deliver(request.id, rt::Value::object({{"_networkMessage", answer.message}, {"_error", message}}),
          NetworkResult::CONNECT_FAILURE, answer.status);
}

void HttpBackend::onReply(const BackendRequest& request, bool knownById, const rt::HttpAnswer& answer) {
  rt::Value body = rt::parseJson(answer.body);
  if (!body.isObject()) body = {};
  // Taken whatever the status, and before _isAuthenticated is worked out from clientId() below.
  if (const std::string given = clientIdIn(answer, body); !given.empty() && given != clientId()) {
    takeClientId(given);
  }
  // The server has forgotten this client: the login goes out again.
  if (answer.status == 403 && knownById) {
    // Only a request sent by id gets here, so a 403 to the login itself is reported and not sent
    // round again.
    _isAuthenticated = false;
    return sendRequest(request);
  }
  if (answer.status == 200) {
    _isAuthenticated = !clientId().empty();
    if (body.isNone()) {
      rt::logWarning("the game's server answers with something else than JSON, ", answer.body.size(),
                     " bytes");
      _logger.info("Bad response from server - %s bytes", answer.body.size());
      body.set("_error", "Bad response from server");
    }
  } else {
    rt::logWarning("the game's server answers ", answer.status, " with ", answer.body.size(), " bytes");
    _logger.info("Server error: %s - %s bytes", answer.status, answer.body.size());
    const rt::Value reason = body["_error"] ? body["_error"] : rt::Value("Unknown");
    body = rt::Value::object({{"_error", sprintf("%s - %s", answer.status, reason)}});
  }
  // SUCCESS means that the server replied; whether it did as asked stands in _statusCode and
  // "_error".
  deliver(request.id, body, NetworkResult::SUCCESS, answer.status);
}

void HttpBackend::deliver(uint32_t id, rt::Value record, int networkResult, int status) {
  // Waiting requests leave ahead of those the delegate may send from onResponse.
  sendWaiting();
  record.set("_networkResult", networkResult);
  record.set("_statusCode", status);
  if (delegate()) delegate()->onResponse(id, record);
}

}  // namespace gs
