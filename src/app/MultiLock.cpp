/*
 * Keeps flags and counts by key and reports a lock while one flag is set or one count is above 0.
 * Both lock and unlock look in both maps, so a key listed as a switch and as a counter moves both.
 */
#include "app/MultiLock.h"

#include <algorithm>

namespace match {

MultiLock::MultiLock(const std::vector<std::string>& switches, const std::vector<std::string>& counters) {
  for (const std::string& key : switches) _switches[key] = false;
  for (const std::string& key : counters) _counts[key] = 0;
}

void MultiLock::lock(std::string_view key) {
  if (const auto found = _switches.find(key); found != _switches.end()) found->second = true;
  if (const auto found = _counts.find(key); found != _counts.end()) ++found->second;
}

void MultiLock::unlock(std::string_view key) {
  if (const auto found = _switches.find(key); found != _switches.end()) found->second = false;
  // Stops at 0, so that one unlock too many doesn't cancel the next lock.
  if (const auto found = _counts.find(key); found != _counts.end())
    found->second = std::max(0, found->second - 1);
}

bool MultiLock::locked() const {
  return std::any_of(_switches.begin(), _switches.end(), [](const auto& each) { return each.second; }) ||
         std::any_of(_counts.begin(), _counts.end(), [](const auto& each) { return each.second > 0; });
}

}  // namespace match
