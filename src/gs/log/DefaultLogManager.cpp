/*
 * Decides for each log line whether it is written locally, uploaded or both, and keeps the uploads
 * in a numbered queue until the server confirms them. `log` filters, counts repeats and queues;
 * `oobBuildRequest` takes a batch from the queue, and either `oobProcessResponse` or
 * `oobRequestFailed` then sets the position for the next. `_startSequence` is the number of the
 * queue's first line and must move with each removal. The queue is stored on the device after
 * additions and answers, and comes back through `recover`.
 */
#include "gs/log/DefaultLogManager.h"

#include <algorithm>

#include "gs/di/Service.h"
#include "runtime/core/Json.h"

namespace gs {
namespace {

constexpr size_t LONGEST = 4096;

// Short enough for the road.
rt::Value prepared(const rt::Value& argument) {
  rt::Value value = argument;
  if (const LoggedError* error = argument.instance<LoggedError>())
    value = error->text();
  else if (!argument.isNone() && !argument.isNumber() && !argument.isBoolean() && !argument.isText())
    value = rt::writeJson(argument);
  // The limit holds for one argument, not for the line: 5000 bytes become 4093 and three dots,
  // 4096 together.
  if (value.isText() && value.text().size() > LONGEST) return value.text().substr(0, LONGEST - 3) + "...";
  return value;
}

rt::Value textOf(std::string_view format, const rt::Value::List& arguments) {
  if (arguments.empty()) return format;
  try {
    rt::Value::List shown;
    for (const rt::Value& argument : arguments) shown.push_back(prepared(argument));
    return vsprintf(format, shown);
  } catch (const std::exception&) {
    return nullptr;
  }
}

}  // namespace

const rt::Class& DefaultLogManager::type() {
  static const rt::Class& type =
      service<DefaultLogManager, Debug, Configuration, DeviceOnlyPersistence, OOBManager, SystemServices>(
          "com.orvo.gs.log.DefaultLogManager");
  return type;
}
RT_CLASS(DefaultLogManager)

DefaultLogManager::DefaultLogManager(rt::Ref<Debug> debug, rt::Ref<Configuration> configuration,
                                     rt::Ref<DeviceOnlyPersistence> persistence, rt::Ref<OOBManager> oob,
                                     rt::Ref<SystemServices> system)
    : TraceLogManager(*debug),
      _configuration(std::move(configuration)),
      _persistence(std::move(persistence)),
      _system(std::move(system)),
      _registry(_system) {
  _configuration->on<&DefaultLogManager::readConfiguration>(Configuration::CHANGE, *this);
  readConfiguration();
  _persistence->registerSource(*this);
  oob->registerSource(OOB_KEY, *this);
}

void DefaultLogManager::readConfiguration() {
  _upload.setConfiguration(_configuration->data()["logging"]);
  _filter = _configuration->data()["logging_filter"];
}

bool DefaultLogManager::isLogEnabled(std::string_view name, LogLevel::Level level) {
  return TraceLogManager::isLogEnabled(name, level) || _upload.isLogEnabled(name, level);
}

void DefaultLogManager::log(LogLevel::Level level, std::string_view name, std::string_view format,
                            const rt::Value::List& arguments) {
  const bool isUploaded = _upload.isLogEnabled(name, level);
  if (!isUploaded && !TraceLogManager::isLogEnabled(name, level)) return;
  const std::string hash = LogRegistryManager::getLogHash(level, name, format);
  if (isLogFiltered(name, hash)) return;
  // Comes after the filter, so lines dropped there don't count as repeats. Spam is reported once
  // but not held back: the line itself goes on below.
  if (_registry.registerLog(level, name, format) == LogStatus::FIRST_SPAM) {
    queue(LogLevel::ERROR, "__internal",
          sprintf("(%s) spammy error found in %s.\n\n(%d) %s", hash, name, level, format), nullptr);
  }
  TraceLogManager::log(level, name, format, arguments);
  if (isUploaded) queue(level, name, textOf(format, arguments), extractError(arguments));
}

bool DefaultLogManager::isLogFiltered(std::string_view name, const std::string& hash) const {
  const rt::Value& kept = _filter[name][hash];
  // The setting is the share to keep: with 0.25 a draw of 0.1 passes and 0.6 is dropped. Without a
  // number nothing is dropped.
  return kept.isNumber() && _system->randomInt(0, 1000000) / 1e6 >= kept.number();
}

void DefaultLogManager::queue(LogLevel::Level level, std::string_view name, const rt::Value& text,
                              const LoggedError* error) {
  if (_isQueuing || isDisposed()) return;
  _isQueuing = true;
  rt::Value line =
      rt::Value::object({{"t", _system->epochMilliseconds()}, {"l", level}, {"n", name}, {"f", text}});
  if (error) line.set("e", rt::Value::object({{"t", error->type}, {"m", error->message}, {"id", error->id}}));
  _queue.push_back(line);
  if (_queue.size() > MAX_ENTRIES) {
    // The 257th line pushes out number 0: the start becomes 1, and 1 + 256 still gives 257 as the
    // next number.
    dropFirst(_queue.size() - MAX_ENTRIES);
    ++_lost;
  }
  _persistence->persist(*this);
  _isQueuing = false;
}

void DefaultLogManager::dropFirst(size_t count) {
  _queue.erase(_queue.begin(), _queue.begin() + static_cast<ptrdiff_t>(count));
  _startSequence += static_cast<uint32_t>(count);
}

// One batch at a time: the server says where to go on.
rt::Value DefaultLogManager::oobBuildRequest() {
  if (_sendPosition >= currentSequence()) return {};
  // Lines can be dropped for room before they were sent; without this the offset below would wrap
  // around, being unsigned.
  _sendPosition = std::max(_sendPosition, _startSequence);
  const auto first = _queue.begin() + (_sendPosition - _startSequence);
  const auto count = std::min<ptrdiff_t>(_queue.end() - first, BATCH_SIZE);
  rt::Value entry =
      rt::Value::object({{"s", _sendPosition}, {"e", rt::Value(rt::Value::List(first, first + count))}});
  if (_lost > 0) entry.set("l", std::exchange(_lost, 0));
  // With 100 lines from 0, the batch holds 0 to 31 and the position goes to 100, so the other 68
  // wait. An answer of 32 brings it back and drops those 32.
  _sendPosition = currentSequence();
  return entry;
}

void DefaultLogManager::oobProcessResponse(const rt::Value& answer) {
  const auto wanted = static_cast<uint32_t>(std::max(answer["s"].number(), 0.0));
  // The server may name a line that is gone: with 10 as the first, 8 becomes 10 and nothing is
  // dropped.
  _sendPosition = std::max(wanted, _startSequence);
  dropFirst(std::min(_sendPosition, currentSequence()) - _startSequence);
  _persistence->persist(*this);
}

void DefaultLogManager::oobRequestFailed(const rt::Value& sent) {
  _sendPosition = std::min(_sendPosition, static_cast<uint32_t>(sent["s"].number()));
  // The count left with the request, so it is added back to what was lost since.
  _lost += sent["l"].integer();
}

void DefaultLogManager::recover(std::string_view, uint32_t, const rt::Value& blob) {
  // The send position isn't stored: lines sent but not confirmed in the last run go again.
  _startSequence = _sendPosition = static_cast<uint32_t>(blob["s"].number());
  _queue = blob["q"].items();
  _lost = blob["l"].integer();
}

rt::Value DefaultLogManager::persist(std::string_view) {
  return rt::Value::object({{"s", _startSequence}, {"q", rt::Value(_queue)}, {"l", _lost}});
}

}  // namespace gs
