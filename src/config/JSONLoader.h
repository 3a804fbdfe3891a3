#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "runtime/core/Value.h"
#include "runtime/system/Files.h"

namespace match {

// Config files that are read by name when somebody asks for them, such as those of single levels. The folders
// are listed once, each file is read once. Contents are shared: readers never write them.
class JSONLoader {
 public:
  explicit JSONLoader(const rt::Folder& content);

  // By the file's name up to its first dot; absent when there is none or it can't be read. A file that names
  // a class of records in "className" becomes one of them.
  const rt::Value& getConfig(std::string_view name);

 private:
  const rt::Folder& _content;
  std::map<std::string, std::string, std::less<>> _files;
  std::map<std::string, rt::Value, std::less<>> _configs;
};

// The one loader that the whole game asks.
class ConfigsGetter {
 public:
  // std::logic_error when there is one already, or none yet.
  static void initConfigGetter(std::unique_ptr<JSONLoader> loader);
  static bool exists() { return static_cast<bool>(_loader); }
  static const rt::Value& getConfig(std::string_view name);
  static void disposeConfigGetter();

 private:
  static inline std::unique_ptr<JSONLoader> _loader;
};

}  // namespace match
