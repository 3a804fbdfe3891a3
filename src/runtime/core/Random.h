#pragma once

#include <cstdint>

namespace rt {

// A plain source of chance for what is only seen: particles, idle motions, hints. Rules of the game draw from
// their own seeded source, so that no effect can change a level's course.
class Random {
 public:
  explicit Random(uint64_t seed = 0x9E3779B97F4A7C15ull) : _state(seed) {}

  uint64_t next() {
    uint64_t mixed = (_state += 0x9E3779B97F4A7C15ull);
    mixed = (mixed ^ (mixed >> 30)) * 0xBF58476D1CE4E5B9ull;
    mixed = (mixed ^ (mixed >> 27)) * 0x94D049BB133111EBull;
    return mixed ^ (mixed >> 31);
  }
  // From 0 up to but not 1.
  double unit() { return static_cast<double>(next() >> 11) * 0x1p-53; }
  double between(double low, double high) { return low + unit() * (high - low); }
  // From 0 to count - 1; 0 when there is nothing to choose from.
  int below(int count) { return count > 0 ? static_cast<int>(next() % static_cast<uint64_t>(count)) : 0; }

 private:
  uint64_t _state;
};

}  // namespace rt
