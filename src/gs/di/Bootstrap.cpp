#include "gs/di/Bootstrap.h"

#include "gs/core/APIError.h"
#include "gs/di/Service.h"

namespace gs {

const rt::Class& NullBootstrap::type() {
  static const rt::Class& type = service<NullBootstrap>("com.orvo.gs.bootstrap.NullBootstrap");
  return type;
}
RT_CLASS(NullBootstrap)

void Bootstrap::fireCallback(bool success) {
  if (!_callback) throw APIError("No callback for Bootstrap completion was defined.");
  std::exchange(_callback, {})(success);
}

}  // namespace gs
