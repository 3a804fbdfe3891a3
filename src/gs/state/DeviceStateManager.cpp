#include "gs/state/DeviceStateManager.h"

#include "gs/di/Service.h"

namespace gs {

const rt::Class& DeviceStateManager::type() {
  static const rt::Class& type =
      service<DeviceStateManager, Connection, SystemServices, Environment, DeviceOnlyPersistence>(
          "com.orvo.gs.state.DeviceStateManager");
  return type;
}
RT_CLASS(DeviceStateManager)

void DeviceStateManager::onCreated() {
  AbstractStateManager::onCreated();
  if (isSocialConnected()) update();
}

void DeviceStateManager::initState(const rt::Value& state) {
  AbstractStateManager::initState(state);
  _sending.set("sfu", true);
  persistenceFlush();
}

rt::Value DeviceStateManager::createReqParams() {
  const rt::Value params = AbstractStateManager::createReqParams();
  if (!params.has("v") && !params.has("u")) _logger.error("User state error, version and update is null");
  return params;
}

bool DeviceStateManager::shouldResendStateUpdate() {
  return isSocialConnected() && std::exchange(_isSocialIdDirty, false);
}

}  // namespace gs
