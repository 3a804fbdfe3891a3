#include "gs/state/WebLegacyStateManager.h"

#include "gs/core/GSEvent.h"
#include "gs/di/Service.h"

namespace gs {

const rt::Class& WebLegacyStateManager::type() {
  static const rt::Class& type =
      service<WebLegacyStateManager, Environment, SystemServices, MandatoryPersistence, Connection>(
          "com.orvo.gs.state.WebLegacyStateManager");
  return type;
}
RT_CLASS(WebLegacyStateManager)

void WebLegacyStateManager::bootstrap(const rt::Value& answer) {
  const rt::Value& given = answer["v"];
  const int version = given == given.integer() ? given.integer() : 0;
  // The store has come before, and may know more. The server's own changes raise the number as well, so with
  // equal ones a win may be in the store alone.
  if (version > currentVersion()) replaceState(version, answer["d"]);
  sendState(GSStateEvent::CHANGE);
}

// Without the base, which would go along whole with each change. So what the server's copy misses at the next
// start it gets as a whole state.
rt::Value WebLegacyStateManager::persist(std::string_view key) {
  rt::Value blob = DefaultStateManager::persist(key);
  blob.remove("bs");
  return blob;
}

}  // namespace gs
