#include "gs/connection/ConnectionChecker.h"

#include "gs/backend/Backend.h"
#include "runtime/system/Http.h"

namespace gs {

ConnectionChecker::ConnectionChecker(rt::Ref<Runtime> runtime, std::string_view url)
    : _runtime(std::move(runtime)) {
  const size_t host = url.find("://") + 3;
  _url = std::string(url.substr(0, url.find('/', host))) + "/crossdomain.xml";
}

void ConnectionChecker::performInitialCheck() {
  _runtime->system.http.send({.url = _url}, *this, [this](const rt::HttpAnswer& answer) {
    notifyStatusChange(answer.status > 0, true);
  });
}

void ConnectionChecker::notifyStatusChange(bool available, bool force) {
  if (std::exchange(_isAvailable, available) == available && !force) return;
  dispatchEventWith(Backend::CONNECTION_STATUS_CHANGED, false,
                    rt::Value::object({{"connectionAvailable", available}}));
}

}  // namespace gs
