#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "runtime/core/Numbers.h"
#include "runtime/core/Value.h"

namespace rt {

enum class LogLevel { debug, info, warning, error };

// One line to the log: to standard error, and to whoever listens (the developer console, tests).
void logLine(LogLevel level, std::string_view text);

// Debug lines are dropped unless the level is lowered.
void setLogLevel(LogLevel lowest);

// Hears every line for as long as it lives. Some come from other threads: it may keep the text, but must
// leave the game's objects alone.
class LogListener {
 public:
  using Call = std::function<void(LogLevel, std::string_view)>;
  explicit LogListener(Call call);
  ~LogListener();
  LogListener(const LogListener&) = delete;
  LogListener& operator=(const LogListener&) = delete;

 private:
  friend void logLine(LogLevel, std::string_view);
  Call _call;
};

namespace detail {
inline void append(std::string& text, std::string_view part) {
  text += part;
}
inline void append(std::string& text, const char* part) {
  text += part;
}
inline void append(std::string& text, const std::string& part) {
  text += part;
}
inline void append(std::string& text, char part) {
  text += part;
}
inline void append(std::string& text, const Value& part) {
  text += toText(part);
}
template <class N, class = std::enable_if_t<std::is_arithmetic_v<N>>>
void append(std::string& text, N part) {
  text += numberText(static_cast<double>(part));
}
}  // namespace detail

// join("level ", 12, " has no cells")
template <class... Parts>
std::string join(const Parts&... parts) {
  std::string text;
  (detail::append(text, parts), ...);
  return text;
}

template <class... Parts>
void logDebug(const Parts&... parts) {
  logLine(LogLevel::debug, join(parts...));
}
template <class... Parts>
void logInfo(const Parts&... parts) {
  logLine(LogLevel::info, join(parts...));
}
template <class... Parts>
void logWarning(const Parts&... parts) {
  logLine(LogLevel::warning, join(parts...));
}
template <class... Parts>
void logError(const Parts&... parts) {
  logLine(LogLevel::error, join(parts...));
}

}  // namespace rt
