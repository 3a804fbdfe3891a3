// Measures what must stay fast. With names, only those: bench sprites events. How smooth the game stays takes
// a quarter of an hour: bench smoothness largePhone

#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <fstream>

#include "Bench.h"

namespace {

// Those that rest for real minutes come only when they are named.
constexpr struct {
  const char* name;
  void (*run)();
  bool isLong = false;
} measurements[] = {
    {"smoothness", bench::smoothness, true},
    {"largePhone", bench::smoothnessOnLargePhone, true},
    {"start", bench::start},
    {"sprites", bench::sprites},
    {"idle", bench::idleScene},
    {"untouched", bench::untouched},
    {"cascade", bench::cascade},
    {"events", bench::events},
    {"values", bench::values},
    {"scrolling", bench::scrolling},
    {"popup", bench::popup},
    {"saving", bench::saving},
    {"turns", bench::turns},
    {"rules", bench::rules},
};

}  // namespace

void bench::say(const std::string& what, double value, const std::string& unit) {
  std::printf("%-56s %10.3f %s\n", what.c_str(), value, unit.c_str());
  std::fflush(stdout);
}

void bench::say(const std::string& what, double value, const std::string& unit, double most,
                const std::string& reason) {
  char goal[32];
  std::snprintf(goal, sizeof goal, " (at most %g)", most);
  say(what + goal, value, unit);
  if (value > most) std::printf("  missed: %s\n", reason.c_str());
}

void bench::sayMemory(const std::string& where) {
  std::ifstream status("/proc/self/status");
  std::string word;
  double all = 0, files = 0;
  while (status >> word) {
    if (word == "VmRSS:") status >> all;
    if (word == "RssFile:") status >> files;
  }
  constexpr double MEGABYTE = 1e6 / 1024;
  say("memory " + where, all / MEGABYTE, "MB", 200,
      "where OpenGL is software, pictures lie in this memory too, and its compiler takes 55 MB");
  say("  of it the program and the libraries of drivers", files / MEGABYTE, "MB");
  say("  of it what the game and its drivers hold", (all - files) / MEGABYTE, "MB");
}

// Each begins in a fresh process, so that no measurement finds what another has left in memory.
int main(int count, char** names) {
  for (int i = 1; i < count; ++i) {
    const auto isCalled = [name = names[i]](const auto& each) { return std::strcmp(name, each.name) == 0; };
    if (std::any_of(std::begin(measurements), std::end(measurements), isCalled)) continue;
    std::fprintf(stderr, "there is no measurement \"%s\", only:", names[i]);
    for (const auto& each : measurements) std::fprintf(stderr, " %s", each.name);
    std::fputc('\n', stderr);
    return 2;
  }
  bool isWell = true;
  for (const auto& measurement : measurements) {
    bool isWanted = count == 1 && !measurement.isLong;
    for (int i = 1; i < count; ++i) isWanted |= std::strcmp(names[i], measurement.name) == 0;
    if (!isWanted) continue;
    const pid_t child = fork();
    if (child == 0) {
      measurement.run();
      return 0;
    }
    int status = 1;
    isWell &= child > 0 && waitpid(child, &status, 0) == child && status == 0;
  }
  return isWell ? 0 : 1;
}
