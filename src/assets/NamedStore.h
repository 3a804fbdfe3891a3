#pragma once

#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "runtime/core/Text.h"

namespace match {

// Things by name; upper and lower case are the same. What isn't there reads as an empty T.
template <class T>
class NamedStore {
 public:
  T get(std::string_view name) const {
    const auto found = _things.find(rt::lowerCase(name));
    return found == _things.end() ? T() : found->second;
  }
  bool has(std::string_view name) const { return _things.contains(rt::lowerCase(name)); }
  // Gives back what had the name before.
  T set(std::string_view name, T thing) {
    return std::exchange(_things[rt::lowerCase(name)], std::move(thing));
  }
  T take(std::string_view name) {
    const auto found = _things.extract(rt::lowerCase(name));
    return found ? std::move(found.mapped()) : T();
  }
  // Sorted as text.
  std::vector<std::string> names(std::string_view prefix = {}) const {
    std::vector<std::string> found;
    const std::string start = rt::lowerCase(prefix);
    for (auto at = _things.lower_bound(start); at != _things.end() && at->first.starts_with(start); ++at) {
      found.push_back(at->first);
    }
    return found;
  }

  auto begin() const { return _things.begin(); }
  auto end() const { return _things.end(); }

 private:
  std::map<std::string, T> _things;
};

}  // namespace match
