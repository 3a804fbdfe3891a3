#pragma once

#include <optional>

#include "app/device/NativeExtension.h"

namespace match {

// An error on the native side: what it said, and its own stack in place of ours.
class NativeError : public std::runtime_error {
 public:
  // `data` is the error's record; `source` names where it was raised.
  explicit NativeError(const rt::Value& data, std::string_view source = {});

  const rt::Value nativeData;
  const std::string& getStackTrace() const { return _stackTrace; }

 private:
  std::string _stackTrace;
};

// How much a native log line matters.
struct ANELogLevel {
  static constexpr int DEBUG = 0, WARN = 2, FAIL = 3;
};

// An error that nobody caught on the native side.
class ANEUncaughtErrorEvent : public rt::Event {
 public:
  static constexpr std::string_view UNCAUGHT_ERROR = "aneUncaughtErrorEvt";
  explicit ANEUncaughtErrorEvent(const NativeError& error) : Event(UNCAUGHT_ERROR), error(error) {}
  const NativeError& error;
};

struct ResourcesRemappedEvent {
  static constexpr std::string_view TYPE = "ANE_RESOURCES_REMAPPED";
};

// A line of the native side's log.
class ANELogEvent : public rt::Event {
 public:
  static constexpr std::string_view LOGGING = "ANELogging";
  explicit ANELogEvent(const rt::Value& record);
  const int severity;
  const std::string message;
  const std::optional<NativeError> error;
  const rt::Value log;
};

// The game's end of an extension whose functions answer with a record: a result, or an error that is raised
// here. Its log lines come as events, its uncaught errors too, for all extensions in one place.
class NativeLibrary : public NativeExtension {
 public:
  static constexpr int ERROR = -1;
  static constexpr std::string_view OWN_ID = "com.dolvane.ane";

  using NativeExtension::NativeExtension;

  // Null for whatever says nothing: no result, false, 0 or "". Raises a NativeError.
  rt::Value call(std::string_view function, const rt::Value::List& arguments = {}) override;
  // From the description that lies beside the extension; none when that can't be read.
  const ANEInfo* getANEInfo();

  // Uncaught errors and remapped resources, of every extension.
  static rt::EventDispatcher& all();

 protected:
  void onStatus(std::string_view level, std::string_view code) override;
  rt::Value onCall(std::string_view method, const rt::Value::List& arguments) override;

 private:
  static void reportUncaughtException(const rt::Value& record);

  std::optional<ANEInfo> _info;
};

}  // namespace match
