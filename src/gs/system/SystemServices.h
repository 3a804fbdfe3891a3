#pragma once

#include <cstdint>
#include <functional>
#include <limits>
#include <string>
#include <string_view>

#include "runtime/core/EventDispatcher.h"

namespace gs {

// What the app tells of itself. The services pass it on once the library has started.
struct SystemEvent {
  using Name = std::string_view;
  static constexpr Name ACTIVATE = "activate";
  static constexpr Name DEACTIVATE = "deactivate";
  static constexpr Name SUSPEND = "suspend";
  static constexpr Name EXITING = "exiting";
  // Nobody knows whether it will come back.
  static constexpr Name LEAVING[] = {DEACTIVATE, SUSPEND, EXITING};
};

// Through it the library sees the device: clock, timers, chance, facts, and the coming and going of the app.
class SystemServices : public rt::EventDispatcher {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.system.SystemServices";
  using TimerId = uint64_t;  // 0 is none

  // Sends the game's own event of that name, once the library has started.
  virtual void notifyEvent(std::string_view eventId) = 0;

  // From `start` up to but not `end`.
  virtual int32_t randomInt(int32_t start = 0, int32_t end = std::numeric_limits<int32_t>::max()) = 0;
  // Of letters and digits.
  virtual std::string randomString(int length) = 0;

  virtual double epochMilliseconds() const = 0;
  virtual double timeZoneOffsetMs() const = 0;
  virtual double runtimeInMilliseconds() const = 0;

  // Calls once, on a later turn even for 0 ms, unless the owner or the library has ended by then.
  virtual TimerId setTimeout(rt::Object& owner, double milliseconds, std::function<void()> call) = 0;
  virtual void clearTimeout(TimerId id) = 0;

  virtual const std::string& appVersion() const = 0;
  virtual const std::string& osVersion() const = 0;
  virtual const std::string& deviceModel() const = 0;
  virtual const std::string& deviceIdentifier() const = 0;
  virtual const std::string& macAddress() const = 0;
  virtual const std::string& locale() const = 0;
  virtual const std::string& timezone() const = 0;
  virtual const std::string& country() const = 0;
  virtual const std::string& store() const = 0;
  // The language that the player has chosen, else the device's. It outlives the run.
  virtual const std::string& gameLocale() const = 0;
  virtual void setGameLocale(const std::string& locale) = 0;
};

}  // namespace gs
