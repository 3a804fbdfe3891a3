#include "gs/services/ServerInformationService.h"

#include "gs/di/Service.h"

namespace gs {

const rt::Class& ServerInformationService::type() {
  static const rt::Class& type = service<ServerInformationService, OOBManager, MandatoryPersistence>(
      "com.orvo.gs.services.ServerInformationService");
  return type;
}
RT_CLASS(ServerInformationService)

ServerInformationService::ServerInformationService(rt::Ref<OOBManager> oob,
                                                   rt::Ref<MandatoryPersistence> persistence)
    : _persistence(std::move(persistence)) {
  oob->registerSource("i", *this);
  _persistence->registerSource(*this);
}

rt::Value ServerInformationService::getMap() const {
  rt::Value map = rt::Value::object();
  for (const char* id : {"clientId", "publicId"})
    if (!_data[id].text().empty()) map.set(id, _data[id]);
  for (const auto& [name, value] : _data["cohort"].members()) map.set(name, value);
  if (_data["installTs"]) map.set("installTs", _data["installTs"]);
  return map;
}

rt::Value ServerInformationService::oobBuildRequest() {
  if (_isAsking) return rt::Value::object({{"force", true}});
  if (_version != _acknowledged) return rt::Value::object({{"a", _version}});
  return {};
}

void ServerInformationService::oobProcessResponse(const rt::Value& answer) {
  if (!answer) {
    _acknowledged = std::max(_acknowledged, _version);
    return;
  }
  _data = answer["d"].isObject() ? answer["d"] : rt::Value(nullptr);
  _version = answer["v"].integer();
  _isAsking = false;
  _persistence->persist(*this);
}

void ServerInformationService::recover(std::string_view, uint32_t, const rt::Value& blob) {
  _data = blob["d"];
  _acknowledged = blob["a"].integer();
  _version = blob["v"].integer();
}

rt::Value ServerInformationService::persist(std::string_view) {
  return rt::Value::object({{"d", _data}, {"a", _acknowledged}, {"v", _version}});
}

}  // namespace gs
