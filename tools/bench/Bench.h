#pragma once

#include <chrono>
#include <string>

namespace bench {

// Seconds since the program started.
inline double now() {
  static const auto start = std::chrono::steady_clock::now();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// One line of the report.
void say(const std::string& what, double value, const std::string& unit);

void start();
void sprites();
void idleScene();
void cascade();
void events();
void values();
void scrolling();
void popup();
void saving();
void turns();

}  // namespace bench
