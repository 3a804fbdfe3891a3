#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>

namespace rt {

// Calls `each` with 0 to count - 1 on all cores, or on fewer, and returns when all is done. The first
// exception is thrown on.
void parallel(size_t count, const std::function<void(size_t)>& each, size_t mostThreads = SIZE_MAX);
// For threads that prepare what comes later: this one then runs after those that draw the next picture.
void stepBack();

}  // namespace rt
