/*
 * Prints log lines to standard error and hands them to each `LogListener`, which is on the list
 * from its constructor to its destructor. One lock covers the list, the printing and the calls; it
 * is recursive, so a listener may log too.
 */
#include "runtime/core/Log.h"

#include <algorithm>
#include <cstdio>
#include <mutex>
#include <vector>

namespace rt {
namespace {

// Worker threads log too.
std::recursive_mutex& gate() {
  static std::recursive_mutex mutex;
  return mutex;
}

std::vector<LogListener*>& listeners() {
  static std::vector<LogListener*> all;
  return all;
}

LogLevel lowestLevel = LogLevel::info;

}  // namespace

void setLogLevel(LogLevel lowest) {
  lowestLevel = lowest;
}

void logLine(LogLevel level, std::string_view text) {
  constexpr const char* names[] = {"debug", "info", "warning", "error"};
  std::lock_guard lock(gate());
  if (level >= lowestLevel) {
    std::fprintf(stderr, "%s: %.*s\n", names[static_cast<int>(level)], static_cast<int>(text.size()),
                 text.data());
  }
  // Listeners also get lines below the lowest level. The walk uses a copy, since a call may add a
  // listener and move the items.
  for (LogListener* listener : std::vector<LogListener*>(listeners())) listener->_call(level, text);
}

LogListener::LogListener(Call call) : _call(std::move(call)) {
  std::lock_guard lock(gate());
  listeners().push_back(this);
}

LogListener::~LogListener() {
  std::lock_guard lock(gate());
  listeners().erase(std::remove(listeners().begin(), listeners().end(), this), listeners().end());
}

}  // namespace rt
