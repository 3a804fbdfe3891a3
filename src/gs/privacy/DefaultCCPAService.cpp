#include "gs/privacy/DefaultCCPAService.h"

#include <algorithm>

#include "gs/core/GSEvent.h"
#include "gs/core/URL.h"
#include "gs/di/Service.h"
#include "gs/system/PlatformUtils.h"
#include "runtime/core/Json.h"
#include "runtime/system/Http.h"

namespace gs {
namespace {

constexpr std::string_view PATH = "/v1/honeypot";
// In milliseconds.
constexpr int32_t RETRY = 5000, LONGEST_RETRY = 3600000;

bool contains(const std::vector<std::string>& list, const std::string& id) {
  return std::find(list.begin(), list.end(), id) != list.end();
}

}  // namespace

const rt::Class& DefaultCCPAService::type() {
  static const rt::Class& type =
      service<DefaultCCPAService, Environment, SystemServices, HttpManager, StateManager>(
          "com.orvo.gs.ccpa.DefaultCCPAService");
  return type;
}
RT_CLASS(DefaultCCPAService)

DefaultCCPAService::DefaultCCPAService(rt::Ref<Environment> environment, rt::Ref<SystemServices> system,
                                       rt::Ref<HttpManager> http, rt::Ref<StateManager> state)
    : _system(std::move(system)),
      _http(std::move(http)),
      _state(std::move(state)),
      _url(environment->startupInfo()["privacy"]["url"].text()),
      _backOff(_system, RETRY, LONGEST_RETRY) {
  if (URL::isPrivate(_url))
    collectIds();
  else
    _logger.error("The privacy server isn't asked: its address is open to listeners");
}

void DefaultCCPAService::collectIds() {
  std::vector<std::string> ids;
  const auto add = [&ids](const rt::Value& id) {
    if (id) ids.push_back(rt::toText(id));
  };
  const StateManager::Text social = _state->socialId();
  const auto addSocial = [&] { add(social ? rt::Value(*social) : rt::Value()); };
  if (!PlatformUtils::isMobile()) {
    addSocial();
  } else if (PlatformUtils::hasDeviceInfo()) {
    const rt::Value device = PlatformUtils::getDeviceInfo();
    const bool isApple = PlatformUtils::getPlatform() == PlatformUtils::PLATFORM_IOS;
    const bool isAndroid = PlatformUtils::getPlatform() == PlatformUtils::PLATFORM_ANDROID;
    add(device["ziru"]);
    add(isApple ? device["advertisingIdentifier"] : isAndroid ? device["idfa"] : rt::Value());
    if (_state->isSocialConnected())
      addSocial();
    else
      _state->on<&DefaultCCPAService::onStateChange>(GSStateEvent::CHANGE, *this);
    add(isApple ? device["identifierForVendor"] : isAndroid ? device["androidId"] : rt::Value());
  }
  if (!ids.empty()) setIds(ids);
}

void DefaultCCPAService::onStateChange(rt::Event& event) {
  const StateManager::Text social = _state->socialId();
  if (!event.data()["isSocialConnected"] || !social || contains(_ids, *social)) return;
  std::vector<std::string> more = _ids;
  more.push_back(*social);
  setIds(more);
}

void DefaultCCPAService::setIds(const std::vector<std::string>& ids) {
  const bool isSame =
      ids.size() == _ids.size() &&
      std::all_of(ids.begin(), ids.end(), [this](const auto& id) { return contains(_ids, id); });
  if (isSame) return;
  _ids = ids;
  if (!_isAsking) ask();
}

void DefaultCCPAService::ask() {
  if (!URL::isPrivate(_url)) return;
  _isAsking = true;
  std::string url = _url + std::string(PATH);
  for (size_t i = 0; i < _ids.size(); ++i) url += (i == 0 ? "?id=" : "&id=") + rt::percentEncode(_ids[i]);
  const auto request = rt::make<SimpleHttpRequest>(url);
  const rt::Weak<DefaultCCPAService> self(this);
  request->successCallback = [self](const HttpResponse& response) {
    if (self) self->onAnswer(response);
  };
  request->errorCallback = [self](const HttpError& error) {
    if (self) self->onError(error);
  };
  _http->load(request);
}

void DefaultCCPAService::onAnswer(const HttpResponse& response) {
  _logger.debug("Response: %s", response.body);
  const rt::Value content = rt::parseJson(response.body);
  if (!content.has("showAds")) {
    _logger.info("Bad response JSON from server: %s", response.body);
    return retry(_backOff.nextBackOff());
  }
  _showAds = static_cast<bool>(content["showAds"]);
  _isAsking = false;
  _backOff.reset();
}

// A server that refuses is asked less and less often, one that can't be reached may be back at any time.
void DefaultCCPAService::onError(const HttpError& error) {
  const auto* broken = dynamic_cast<const IOHttpError*>(&error);
  const bool isUnreachable = broken && broken->errorId == rt::HttpAnswer::unreachable;
  _logger.info(isUnreachable ? "Server unreachable: %s" : "Error: %s", error.what());
  if (error.code > 0) return retry(_backOff.nextBackOff());
  _backOff.reset();
  retry(RETRY);
}

void DefaultCCPAService::retry(double delay) {
  _system->clearTimeout(_retry);
  _retry = _system->setTimeout(*this, delay, [this] { ask(); });
}

}  // namespace gs
