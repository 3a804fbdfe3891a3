/*
 * Turns a config's bare name into a path under data/configs and reads or parses that file from the
 * app's folder.
 */
#include "config/BootstrapConfig.h"

#include "runtime/core/Log.h"

namespace match {

std::string BootstrapConfig::fileOf(std::string_view name) {
  return rt::join("data/configs/", name, ".json");
}

rt::Value BootstrapConfig::getParsedObject(std::string_view name) const {
  const rt::Value parsed = _content.readJson(fileOf(name));
  return parsed.isAbsent() ? rt::Value(nullptr) : parsed;
}

}  // namespace match
