#include "gs/state/WebStateManager.h"

#include "gs/core/DataUtils.h"
#include "gs/di/Service.h"

namespace gs {

const rt::Class& WebStateManager::type() {
  static const rt::Class& type =
      service<WebStateManager, Connection, SystemServices, Environment, DeviceOnlyPersistence>(
          "com.orvo.gs.state.WebStateManager");
  return type;
}
RT_CLASS(WebStateManager)

void WebStateManager::onCreated() {
  AbstractStateManager::onCreated();
  const rt::Value& id = environment().startupInfo()["socialId"];
  if (!id) throw APIError("wrong social id");
  _local.set("sid", id);
}

rt::Value WebStateManager::bootstrapRequest() {
  return rt::Value::object({{"s", _local["sid"]}, {"0", userState()}});
}

void WebStateManager::bootstrap(const rt::Value& answer) {
  _agentId = answer["a"];
  _local.set("sv", DataUtils::orNull(answer["v"]));
  _local.set("s", DataUtils::objectOr(answer["u"]));
  _base.set("bs", DataUtils::cloneData(userState()));
}

rt::Value WebStateManager::createReqParams() {
  rt::Value params = AbstractStateManager::createReqParams();
  if (_agentId) params.set("a", _agentId);
  return params;
}

}  // namespace gs
