#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "runtime/core/Value.h"
#include "runtime/system/Files.h"

namespace match {

// The JSON files that come with the app, by name: "GameConfig", "TextConfig_en_us", "MasterConfig".
class BootstrapConfig {
 public:
  explicit BootstrapConfig(const rt::Folder& content) : _content(content) {}

  // Where such a file lies in the app's folder.
  static std::string fileOf(std::string_view name);
  std::optional<std::string> getJSONString(std::string_view name) const {
    return _content.read(fileOf(name));
  }
  // Null for a file that is missing or no JSON; the log then says why.
  rt::Value getParsedObject(std::string_view name) const;

 private:
  const rt::Folder& _content;
};

}  // namespace match
