#pragma once

#include <cstdint>
#include <exception>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "gs/core/Debug.h"
#include "gs/core/Format.h"
#include "runtime/core/Object.h"
#include "runtime/core/Value.h"

namespace gs {

struct LogLevel {
  using Level = uint32_t;
  LogLevel() = delete;
  static constexpr Level DEBUG = 0, INFO = 1, WARN = 2, ERROR = 3, MAX = 4;
  static std::string_view toString(Level level);
};

// An error among the values of a log line: it fills a placeholder and is also reported by itself.
class LoggedError : public rt::Object {
 public:
  explicit LoggedError(const std::exception& error);
  // "match.StoreError: message"
  std::string text() const { return type + ": " + message; }

  std::string type;
  std::string message;
  int id;
};

namespace detail {
template <class T>
rt::Value loggedValue(const T& value) {
  if constexpr (std::is_base_of_v<std::exception, T>)
    return rt::make<LoggedError>(value);
  else
    return rt::Value(value);
}
}  // namespace detail

// Decides which lines are written, and where.
class LogManager : public rt::Object {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.log.LogManager";

  virtual bool isLogEnabled(std::string_view name, LogLevel::Level level) = 0;
  virtual void log(LogLevel::Level level, std::string_view name, std::string_view format,
                   const rt::Value::List& arguments) = 0;
};

// A named voice in the log. Names are paths with dots, so that levels can be set for whole folders of the
// library. It knows only its name; where lines go is decided anew at each, so one made early is heard once
// the library runs.
class Logger {
 public:
  explicit Logger(std::string_view name) : _name(name) {}

  const std::string& name() const { return _name; }
  bool isDebugEnabled() const { return isLevelEnabled(LogLevel::DEBUG); }
  bool isLevelEnabled(LogLevel::Level level) const;

  template <class... Arguments>
  void debug(std::string_view format, const Arguments&... arguments) const {
    log(LogLevel::DEBUG, format, arguments...);
  }
  template <class... Arguments>
  void info(std::string_view format, const Arguments&... arguments) const {
    log(LogLevel::INFO, format, arguments...);
  }
  template <class... Arguments>
  void warn(std::string_view format, const Arguments&... arguments) const {
    log(LogLevel::WARN, format, arguments...);
  }
  template <class... Arguments>
  void error(std::string_view format, const Arguments&... arguments) const {
    log(LogLevel::ERROR, format, arguments...);
  }

 private:
  template <class... Arguments>
  void log(LogLevel::Level level, std::string_view format, const Arguments&... arguments) const {
    if (isLevelEnabled(level)) write(level, format, {detail::loggedValue(arguments)...});
  }
  void write(LogLevel::Level level, std::string_view format, const rt::Value::List& arguments) const;

  std::string _name;
};

inline Logger getLogger(std::string_view name) {
  return Logger(name);
}

// Finds the lowest level that a logger writes: by the longest key of the configuration that the name begins
// with, whole path parts only, else by ".default", else errors alone.
class LogLevelEvaluator {
 public:
  const rt::Value& configuration() const { return _configuration; }
  void setConfiguration(const rt::Value& configuration);
  void invalidate() { _levels.clear(); }
  bool isLogEnabled(std::string_view name, LogLevel::Level level);

 private:
  double lowestLevel(std::string_view name) const;

  rt::Value _configuration;
  std::map<std::string, double, std::less<>> _levels;
};

class NullLogManager : public LogManager {
 public:
  bool isLogEnabled(std::string_view, LogLevel::Level) override { return false; }
  void log(LogLevel::Level, std::string_view, std::string_view, const rt::Value::List&) override {}
};

// Writes to the engine's log what the flag "gsLogging" asks for: true for all, a lowest level, or levels by
// name.
class TraceLogManager : public LogManager {
 public:
  explicit TraceLogManager(Debug& debug);

  bool isLogEnabled(std::string_view name, LogLevel::Level level) override;
  void log(LogLevel::Level level, std::string_view name, std::string_view format,
           const rt::Value::List& arguments) override;

 protected:
  virtual void emit(double date, LogLevel::Level level, std::string_view name, std::string_view format,
                    const rt::Value::List& arguments, const LoggedError* error);
  static const LoggedError* extractError(const rt::Value::List& arguments);

 private:
  void readFlag();

  rt::Ref<Debug> _debug;
  LogLevelEvaluator _evaluator;
};

// What every instance of the library shares.
struct Current {
  static Debug& debug();
  // The running library's own manager; while there is none, lines go to the engine's log.
  static inline rt::Ref<LogManager> logManager;
};

// Follows a task of several steps, so that a failure is one line that tells where it was.
class ErrorContext {
 public:
  using Information = std::function<std::string()>;

  explicit ErrorContext(Logger logger, Information additional = {});

  template <class... Arguments>
  void push(std::string_view message, const Arguments&... arguments) {
    pushFrame(sprintf(message, arguments...));
  }
  template <class... Arguments>
  void step(std::string_view message, const Arguments&... arguments) {
    setStep(sprintf(message, arguments...));
  }
  void pop();
  void report(std::string_view message, const std::exception* error = nullptr) const;

 private:
  struct Frame {
    std::string text;
    std::string step;
  };
  void pushFrame(std::string text);
  void setStep(std::string text);

  Logger _logger;
  Information _additional;
  std::vector<Frame> _frames;
};

}  // namespace gs
