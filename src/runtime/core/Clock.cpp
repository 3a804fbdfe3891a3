#include "runtime/core/Clock.h"

#include <chrono>
#include <ctime>

namespace rt {
namespace {

// The first readings are above 0, since a time of 0 means "never" in many places.
constexpr double firstSeconds = 0.1;

// The tiny term mends 0.1 + 0.2.
int64_t wholeMilliseconds(double seconds) {
  return static_cast<int64_t>(seconds * 1000 + 1e-6);
}

int64_t steadyNanoseconds() {
  return std::chrono::duration_cast<std::chrono::nanoseconds>(
             std::chrono::steady_clock::now().time_since_epoch())
      .count();
}

}  // namespace

Clock::Clock() : _start(steadyNanoseconds()) {}

double Clock::seconds() const {
  return _held ? _heldSeconds : firstSeconds + static_cast<double>(steadyNanoseconds() - _start) * 1e-9;
}

int32_t Clock::milliseconds() const {
  // Wraps like the counter of a phone that was never switched off.
  return static_cast<int32_t>(static_cast<uint32_t>(wholeMilliseconds(seconds())));
}

int64_t Clock::epochMilliseconds() const {
  if (_held) return _heldEpoch + wholeMilliseconds(_heldSeconds - _heldFrom) + _deviceShift;
  return std::chrono::duration_cast<std::chrono::milliseconds>(
             std::chrono::system_clock::now().time_since_epoch())
             .count() +
         _deviceShift;
}

int Clock::zoneOffset() const {
  if (_ownZone || _held) return _zoneOffset;
  std::time_t now = static_cast<std::time_t>(epochMilliseconds() / 1000);
  std::tm local{};
  localtime_r(&now, &local);
  return static_cast<int>(local.tm_gmtoff / 60);
}

void Clock::setZoneOffset(int minutes) {
  _ownZone = true;
  _zoneOffset = minutes;
}

void Clock::hold(int64_t epochMilliseconds) {
  if (!_held) _heldSeconds = seconds();
  _held = true;
  _heldFrom = _heldSeconds;
  _heldEpoch = epochMilliseconds;
}

void Clock::advance(double seconds) {
  if (!_held) hold();
  if (seconds > 0) _heldSeconds += seconds;
}

}  // namespace rt
