#include "gs/core/Logger.h"

#include <algorithm>
#include <chrono>

#include "gs/core/APIError.h"
#include "runtime/core/Log.h"

namespace gs {
namespace {

rt::Ref<LogManager>& fallback() {
  static rt::Ref<LogManager> manager = rt::make<TraceLogManager>(Current::debug());
  return manager;
}

LogManager& manager() {
  return Current::logManager ? *Current::logManager : *fallback();
}

double levelOf(const rt::Value& setting) {
  if (setting.isBoolean()) return setting.boolean() ? LogLevel::DEBUG : LogLevel::ERROR;
  return setting.number(LogLevel::ERROR);
}

std::string described(const std::exception& error) {
  return sprintf("err(%s,%s,%s)", ErrorUtils::errorId(error), ErrorUtils::typeName(error), error.what());
}

}  // namespace

std::string_view LogLevel::toString(Level level) {
  constexpr std::string_view names[] = {"DEBUG", "INFO", "WARN", "ERROR"};
  return level < MAX ? names[level] : "????";
}

LoggedError::LoggedError(const std::exception& error)
    : type(ErrorUtils::typeName(error)), message(error.what()), id(ErrorUtils::errorId(error)) {}

bool Logger::isLevelEnabled(LogLevel::Level level) const {
  return manager().isLogEnabled(_name, level);
}

void Logger::write(LogLevel::Level level, std::string_view format, const rt::Value::List& arguments) const {
  manager().log(level, _name, format, arguments);
}

void LogLevelEvaluator::setConfiguration(const rt::Value& configuration) {
  _configuration = configuration;
  invalidate();
}

bool LogLevelEvaluator::isLogEnabled(std::string_view name, LogLevel::Level level) {
  auto known = _levels.find(name);
  if (known == _levels.end()) known = _levels.emplace(std::string(name), lowestLevel(name)).first;
  return known->second <= level;
}

double LogLevelEvaluator::lowestLevel(std::string_view name) const {
  double level = levelOf(_configuration[".default"]);
  size_t longest = 0;
  for (const auto& [key, setting] : _configuration.members()) {
    const bool selects = name.starts_with(key) && (name.size() == key.size() || name[key.size()] == '.');
    if (!selects || key.size() < longest) continue;
    longest = key.size();
    level = levelOf(setting);
  }
  return level;
}

TraceLogManager::TraceLogManager(Debug& debug) : _debug(&debug) {
  _debug->on<&TraceLogManager::readFlag>(Debug::CHANGE, *this);
  readFlag();
}

void TraceLogManager::readFlag() {
  const rt::Value& flag = _debug->getDebug(DebugFlags::LOGGING);
  const bool isLevel = flag.isNumber() || (flag.isBoolean() && flag.boolean());
  if (isLevel)
    _evaluator.setConfiguration(rt::Value::object({{".default", flag}}));
  else
    _evaluator.setConfiguration(flag.isObject() ? flag : rt::Value());
}

bool TraceLogManager::isLogEnabled(std::string_view name, LogLevel::Level level) {
  return _evaluator.isLogEnabled(name, level);
}

void TraceLogManager::log(LogLevel::Level level, std::string_view name, std::string_view format,
                          const rt::Value::List& arguments) {
  if (!isLogEnabled(name, level)) return;
  const auto now = std::chrono::system_clock::now().time_since_epoch();
  const double date = static_cast<double>(std::chrono::duration_cast<std::chrono::milliseconds>(now).count());
  emit(date, level, name, format, arguments, extractError(arguments));
}

const LoggedError* TraceLogManager::extractError(const rt::Value::List& arguments) {
  for (const rt::Value& argument : arguments) {
    if (const LoggedError* error = argument.instance<LoggedError>()) return error;
  }
  return nullptr;
}

void TraceLogManager::emit(double, LogLevel::Level level, std::string_view name, std::string_view format,
                           const rt::Value::List& arguments, const LoggedError* error) {
  constexpr rt::LogLevel levels[] = {rt::LogLevel::debug, rt::LogLevel::info, rt::LogLevel::warning,
                                     rt::LogLevel::error};
  std::string message;
  try {
    rt::Value::List shown = arguments;
    for (rt::Value& argument : shown) {
      if (const LoggedError* logged = argument.instance<LoggedError>()) argument = logged->text();
    }
    message = vsprintf(format, shown);
  } catch (const std::exception&) {
    // A line with a bad format is still a line.
  }
  const rt::LogLevel shownLevel = levels[std::min(level, LogLevel::ERROR)];
  rt::logLine(shownLevel, rt::join(LogLevel::toString(level), ' ', name, ' ', message));
  if (error) rt::logLine(shownLevel, error->text());
}

Debug& Current::debug() {
  static rt::Ref<Debug> flags = rt::make<Debug>();
  return *flags;
}

ErrorContext::ErrorContext(Logger logger, Information additional)
    : _logger(std::move(logger)), _additional(std::move(additional)) {}

void ErrorContext::pushFrame(std::string text) {
  _logger.debug("push() sz=%s frame=%s", _frames.size(), text);
  _frames.push_back({std::move(text), {}});
}

void ErrorContext::setStep(std::string text) {
  if (_frames.empty()) return;
  _logger.debug("step() step=%s", text);
  _frames.back().step = std::move(text);
}

void ErrorContext::pop() {
  _logger.debug("pop() sz=%s", _frames.size());
  if (!_frames.empty()) _frames.pop_back();
}

void ErrorContext::report(std::string_view message, const std::exception* error) const {
  std::string frames;
  for (const Frame& frame : _frames) frames += (frames.empty() ? "" : ";") + frame.text;
  std::string information = "n/a";
  if (_additional) {
    try {
      information = _additional();
    } catch (const std::exception& failure) {
      information = described(failure);
    }
  }
  _logger.error("%s,step=%s,ctx=%s,err=%s,info=%s", message, _frames.empty() ? "" : _frames.back().step,
                frames, error ? described(*error) : "null", information);
}

}  // namespace gs
