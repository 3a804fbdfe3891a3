#include "gs/services/ClientInformationService.h"

#include "gs/core/GSEvent.h"
#include "gs/di/Service.h"
#include "gs/system/PlatformUtils.h"

namespace gs {
namespace {

constexpr int API_VERSION = 2;
// Keys to other people's accounts: the server gets them, the disk doesn't.
constexpr std::string_view SECRETS[] = {"fbAccessToken",
                                        ClientInformation::PUSH_NOTIFICATION_DEVICE_IDENTIFIER};

// The device's identity, where the mobile wrapper knows one.
rt::Value ziru() {
  if (!PlatformUtils::isMobile() || !PlatformUtils::hasDeviceInfo()) return {};
  return PlatformUtils::getDeviceInfo()["ziru"];
}

}  // namespace

const rt::Class& ClientInformationService::type() {
  static const rt::Class& type =
      service<ClientInformationService, Environment, OOBManager, SystemServices, DeviceOnlyPersistence,
              StateManager>("com.orvo.gs.services.ClientInformationService");
  return type;
}
RT_CLASS(ClientInformationService)

ClientInformationService::ClientInformationService(rt::Ref<Environment> environment, rt::Ref<OOBManager> oob,
                                                   rt::Ref<SystemServices> system,
                                                   rt::Ref<DeviceOnlyPersistence> persistence,
                                                   rt::Ref<StateManager> state)
    : _environment(std::move(environment)),
      _system(std::move(system)),
      _persistence(std::move(persistence)),
      _state(std::move(state)) {
  oob->registerSource("h", *this);
  _persistence->registerSource(*this);
  _system->on<&ClientInformationService::buildRecord>(GSEvent::GAME_LOCALE_CHANGED, *this);
  buildRecord();
}

void ClientInformationService::setIdentifier(std::string_view name, const rt::Value& value) {
  const rt::Value kept = value.isAbsent() ? rt::Value(nullptr) : value;
  if (_identifiers[name] == kept) return;
  _identifiers.set(name, kept);
  _persistence->persist(*this);
  buildRecord();
}

void ClientInformationService::buildRecord() {
  rt::Value arbitrary = rt::Value::object();
  for (const auto& [name, value] : _identifiers.members()) {
    if (value) arbitrary.set(name, value);
  }
  _record =
      rt::Value::object({{"version", rt::Value::object({{"api", API_VERSION},
                                                        {"state", _environment->startupInfo()["version"]},
                                                        {"app", _system->appVersion()},
                                                        {"os", _system->osVersion()},
                                                        {"store", _system->store()}})},
                         {"device", rt::Value::object({{"model", _system->deviceModel()},
                                                       {"id", _system->deviceIdentifier()},
                                                       {"mac", _system->macAddress()},
                                                       {"ziru", ziru()},
                                                       {"platform", PlatformUtils::getPlatform()}})},
                         {"locale", rt::Value::object({{"gameLocale", _system->gameLocale()},
                                                       {"tz", _system->timezone()},
                                                       {"country", _system->country()}})},
                         {"arbitrary", arbitrary}});
  _isDone = false;
}

rt::Value ClientInformationService::getMap() const {
  const StateManager::Text socialId = _state->socialId();
  rt::Value map = rt::Value::object({{"appVersion", _system->appVersion()},
                                     {"osVersion", _system->osVersion()},
                                     {"deviceModel", _system->deviceModel()},
                                     {"deviceId", _system->deviceIdentifier()},
                                     {"store", _system->store()},
                                     {"macAddress", _system->macAddress()},
                                     {"locale", _system->gameLocale()},
                                     {"timezone", _system->timezone()},
                                     {"country", _system->country()},
                                     {"ziru", ziru()},
                                     {"platform", PlatformUtils::getPlatform()},
                                     {"socialId", socialId ? rt::Value(*socialId) : rt::Value(nullptr)}});
  for (const auto& [name, value] : _identifiers.members()) map.set(name, value);
  return map;
}

rt::Value ClientInformationService::oobBuildRequest() {
  if (_isDone) return {};
  _sent = _record;
  return _record;
}

// What has changed since it was sent is sent again.
void ClientInformationService::oobProcessResponse(const rt::Value&) {
  if (_sent.isSame(_record)) _isDone = true;
}

void ClientInformationService::recover(std::string_view, uint32_t, const rt::Value& blob) {
  if (blob["i"].isObject()) _identifiers = blob["i"];
}

rt::Value ClientInformationService::persist(std::string_view) {
  rt::Value identifiers = _identifiers.clone();
  for (const std::string_view secret : SECRETS) identifiers.remove(secret);
  return rt::Value::object({{"i", identifiers}});
}

}  // namespace gs
