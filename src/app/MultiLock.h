#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace match {

// A gate that stays closed as long as anybody holds one of its keys. Some keys are switches, others count how
// often they were taken. Keys that it wasn't made with are nobody's.
class MultiLock {
 public:
  explicit MultiLock(const std::vector<std::string>& switches = {},
                     const std::vector<std::string>& counters = {});

  void lock(std::string_view key);
  void unlock(std::string_view key);
  bool locked() const;

 private:
  std::map<std::string, bool, std::less<>> _switches;
  std::map<std::string, int, std::less<>> _counts;
};

}  // namespace match
