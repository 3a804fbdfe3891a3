#include "gs/backend/local/LocalBackend.h"

#include "gs/connection/Connection.h"
#include "gs/core/DataUtils.h"
#include "gs/di/Service.h"

namespace gs {

const rt::Class& LocalBackend::type() {
  static const rt::Class& type =
      service<LocalBackend, SystemServices, DeviceOnlyPersistence>("com.orvo.gs.backend.LocalBackend");
  return type;
}
RT_CLASS(LocalBackend)

void LocalBackend::sendRequest(const BackendRequest& request) {
  _requests[request.id] = _system->setTimeout(*this, 0, [this, request] { deliver(request); });
}

void LocalBackend::cancelRequest(uint32_t id) {
  auto found = _requests.find(id);
  if (found == _requests.end()) return;
  _system->clearTimeout(found->second);
  _requests.erase(found);
}

void LocalBackend::deliver(const BackendRequest& request) {
  _requests.erase(request.id);
  if (clientId().empty()) takeClientId("local-" + _system->randomString(16));
  rt::Value record = answer(request.name, request.params);
  if (!record.has("_networkResult")) {
    record.set("_networkResult", NetworkResult::SUCCESS);
    record.set("_statusCode", 200);
  }
  if (delegate()) delegate()->onResponse(request.id, record);
}

rt::Value LocalBackend::answer(const std::string& name, const rt::Value& params) {
  if (name == "stu") return updateState(params);
  if (name == "aOp") return rt::Value::object({{"s", false}, {"m", "There is no server"}});
  return rt::Value::object({{"s", true}});
}

rt::Value LocalBackend::updateState(const rt::Value& update) {
  const int32_t version = update["v"].integer();
  const rt::Value known = _states[version];
  _states.clear();
  const rt::Value base = update["s"].isObject() ? DataUtils::cloneData(update["s"]) : known;
  if (!base.isObject()) return rt::Value::object({{"s", true}, {"cmd", "get"}});
  _states[version] = base;
  const rt::Value& changes = update["sd"];
  _states[version + update["sn"].integer()] =
      changes.isList() ? DataUtils::applyDelta(base, DataUtils::cloneData(changes)) : base;
  return rt::Value::object({{"s", true}});
}

const rt::Value& LocalBackend::state() const {
  static const rt::Value none;
  return _states.empty() ? none : _states.rbegin()->second;
}

}  // namespace gs
