#pragma once

#include <set>
#include <string>

namespace match {

// Errors that have been reported: the same one isn't reported again in this run.
class CrashMapper {
 public:
  void addError(const std::string& text) { _errors.insert(text); }
  bool containsError(const std::string& text) const { return _errors.contains(text); }

 private:
  std::set<std::string> _errors;
};

}  // namespace match
