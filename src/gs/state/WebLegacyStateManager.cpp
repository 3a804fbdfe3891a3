#include "gs/state/WebLegacyStateManager.h"

#include "gs/core/GSEvent.h"
#include "gs/di/Service.h"

namespace gs {

const rt::Class& WebLegacyStateManager::type() {
  static const rt::Class& type =
      service<WebLegacyStateManager, Environment, SystemServices, DeviceOnlyPersistence, Connection>(
          "com.orvo.gs.state.WebLegacyStateManager");
  return type;
}
RT_CLASS(WebLegacyStateManager)

void WebLegacyStateManager::bootstrap(const rt::Value& answer) {
  const rt::Value& version = answer["v"];
  replaceState(version == version.integer() ? version.integer() : 0, answer["d"]);
  sendState(GSStateEvent::CHANGE);
}

}  // namespace gs
