#pragma once

#include <algorithm>

namespace match {

// The player was given the time from `start` to `end`, by a clock that may have been ahead. Once it's right
// again, so much counts from now on.
inline double endOfGiven(double now, double start, double end) {
  return end - std::max(start - now, 0.0);
}

// The same for good. True when that has moved both.
inline bool keepGivenTime(double now, double& start, double& end) {
  if (now >= start) return false;
  end = endOfGiven(now, start, end);
  start = now;
  return true;
}

}  // namespace match
