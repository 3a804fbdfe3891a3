#include "gs/system/DefaultEnvironment.h"

#include "gs/core/APIError.h"
#include "gs/di/Service.h"

namespace gs {

const rt::Class& DefaultEnvironment::type() {
  static const rt::Class& type = service<DefaultEnvironment>("com.orvo.gs.environment.DefaultEnvironment");
  return type;
}
RT_CLASS(DefaultEnvironment)

void DefaultEnvironment::init(const rt::Value& info) {
  if (!_info.isNone()) throw APIError("DefaultEnvironment has already been initialized");
  _info = info;
  if (info["identifier"]) _identifier = rt::toText(info["identifier"]);
}

const rt::Value& DefaultEnvironment::startupInfo() const {
  if (_info.isNone()) throw APIError("startupInfo not set");
  return _info;
}

std::string DefaultEnvironment::qualify(std::string_view name) const {
  return _identifier.empty() ? std::string(name) : sprintf("%s-%s", name, _identifier);
}

std::string DefaultEnvironment::qualifyPath(std::string_view path) const {
  return _identifier.empty() ? std::string(path)
                             : sprintf(path.ends_with('/') ? "%s%s" : "%s/%s", path, _identifier);
}

std::string DefaultEnvironment::qualifyMessage(std::string_view message) const {
  return _identifier.empty() ? std::string(message) : sprintf("****** %s ******: %s", _identifier, message);
}

}  // namespace gs
