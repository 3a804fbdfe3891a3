#pragma once

#include <chrono>
#include <ctime>
#include <string>

namespace bench {

// In seconds.
constexpr double FRAME = 1 / 60.0;

// Seconds since the program started.
inline double now() {
  static const auto start = std::chrono::steady_clock::now();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// Seconds of work so far, those of the graphics driver too.
inline double processorSeconds() {
  return static_cast<double>(std::clock()) / CLOCKS_PER_SEC;
}

// The same of this thread alone, which others on the machine don't lengthen.
inline double threadSeconds() {
  timespec time = {};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
}

// One line of the report.
void say(const std::string& what, double value, const std::string& unit);
// The same for what has a goal; `reason` says what holds it back where it's missed.
void say(const std::string& what, double value, const std::string& unit, double most,
         const std::string& reason);
// Three lines: all that the program needs now, and whose it is.
void sayMemory(const std::string& where);

void start();
void smoothness();
void smoothnessOnLargePhone();
void sprites();
void idleScene();
void untouched();
void cascade();
void events();
void values();
void scrolling();
void popup();
void saving();
void turns();
void rules();

}  // namespace bench
