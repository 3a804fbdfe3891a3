#pragma once

#include <map>
#include <set>
#include <string>
#include <vector>

#include "gs/core/Logger.h"
#include "gs/system/SystemServices.h"

namespace gs {

// What is to be thought of a line.
struct LogStatus {
  static constexpr std::string_view NORMAL = "normal", FIRST_SPAM = "first_spam", SPAM = "spam";
};

// Notices which lines of the program come far too often.
class LogRegistryManager {
 public:
  static constexpr double LOG_REGISTRY_TIME = 10000;
  static constexpr int LOG_SPAM_QTY = 5;

  explicit LogRegistryManager(rt::Ref<SystemServices> system) : _system(std::move(system)) {}
  std::string_view registerLog(LogLevel::Level level, std::string_view name, std::string_view format);
  // The same for one line of the program, whatever values it tells.
  static std::string getLogHash(LogLevel::Level level, std::string_view name, std::string_view format);

 private:
  struct Sighting {
    std::string hash;
    double time;
  };
  rt::Ref<SystemServices> _system;
  std::map<std::string, std::vector<Sighting>, std::less<>> _sightings;
  std::set<std::string> _spam;
};

}  // namespace gs
