/*
 * Counts sightings of a log line, known by a hash of level, name and raw format, and reports it as
 * spam for good once it comes five times in ten seconds.
 */
#include "gs/log/LogRegistryManager.h"

#include <algorithm>

#include "runtime/system/Compression.h"

namespace gs {

std::string LogRegistryManager::getLogHash(LogLevel::Level level, std::string_view name,
                                           std::string_view format) {
  return rt::md5(sprintf("%d-%s-%s", level, name, format)).substr(0, 10);
}

std::string_view LogRegistryManager::registerLog(LogLevel::Level level, std::string_view name,
                                                 std::string_view format) {
  const std::string hash = getLogHash(level, name, format);
  if (_spam.contains(hash)) return LogStatus::SPAM;
  std::vector<Sighting>& seen = _sightings[std::string(name)];
  const double now = _system->epochMilliseconds();
  std::erase_if(seen, [now](const Sighting& each) { return each.time < now - LOG_REGISTRY_TIME; });
  seen.push_back({hash, now});
  const auto isSame = [&hash](const Sighting& each) { return each.hash == hash; };
  // The sighting just added counts too: with four others still in the window it makes five, and
  // this call reports the first spam.
  if (std::count_if(seen.begin(), seen.end(), isSame) < LOG_SPAM_QTY) return LogStatus::NORMAL;
  _spam.insert(hash);
  return LogStatus::FIRST_SPAM;
}

}  // namespace gs
