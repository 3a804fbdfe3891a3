#pragma once

#include "gs/connection/OOBManager.h"
#include "gs/core/Logger.h"
#include "gs/log/LogRegistryManager.h"
#include "gs/persist/Persistence.h"
#include "gs/services/Configuration.h"

namespace gs {

// Writes the log as usual, and brings the server what it wants to know of it: errors, unless its settings say
// something else ("logging"). A line that comes too often can be thinned out there ("logging_filter"). What
// the server hasn't got yet outlives the run.
class DefaultLogManager : public TraceLogManager, public Persistable, public OOBSource {
 public:
  static constexpr std::string_view OOB_KEY = "l";
  static constexpr size_t MAX_ENTRIES = 256, BATCH_SIZE = 32;

  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  DefaultLogManager(rt::Ref<Debug> debug, rt::Ref<Configuration> configuration,
                    rt::Ref<DeviceOnlyPersistence> persistence, rt::Ref<OOBManager> oob,
                    rt::Ref<SystemServices> system);

  bool isLogEnabled(std::string_view name, LogLevel::Level level) override;
  void log(LogLevel::Level level, std::string_view name, std::string_view format,
           const rt::Value::List& arguments) override;

  rt::Value oobBuildRequest() override;
  void oobProcessResponse(const rt::Value& answer) override;
  void oobRequestFailed(const rt::Value& sent) override;

  std::string_view persistableName() const override { return "com.orvo.gs.log.DefaultLogManager"; }
  uint32_t persistableVersion() const override { return 0; }
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;
  rt::Value persist(std::string_view key) override;

 private:
  void readConfiguration();
  bool isLogFiltered(std::string_view name, const std::string& hash) const;
  void queue(LogLevel::Level level, std::string_view name, const rt::Value& text, const LoggedError* error);
  void dropFirst(size_t count);
  uint32_t currentSequence() const { return _startSequence + static_cast<uint32_t>(_queue.size()); }

  rt::Ref<Configuration> _configuration;
  rt::Ref<Persistence> _persistence;
  rt::Ref<SystemServices> _system;
  LogRegistryManager _registry;
  LogLevelEvaluator _upload;
  rt::Value _filter;
  // Lines have numbers: of the first that waits here, and of the next to be sent.
  uint32_t _startSequence = 0, _sendPosition = 0;
  rt::Value::List _queue;
  // Dropped for want of room, and the server doesn't know.
  int _lost = 0;
  // A line that is written while one is being kept would go round in circles.
  bool _isQueuing = false;
};

}  // namespace gs
