#pragma once

#include <cstdint>

namespace rt {

// Where everything takes its time from. It follows the machine until somebody moves it by hand, as tests and
// the driver do; from then on it stands still between their moves.
class Clock {
 public:
  Clock();

  // Since the program started; never goes back and starts above 0. Read anew inside a frame.
  double seconds() const;
  int32_t milliseconds() const;

  // The device's own time, which players and tests can change: a clock apart.
  int64_t epochMilliseconds() const;
  // Minutes that local time is ahead of universal time.
  int zoneOffset() const;
  void setZoneOffset(int minutes);

  void hold(int64_t epochMilliseconds = 1767268800000);
  bool isHeld() const { return _held; }
  // Moves both clocks on; holds them first.
  void advance(double seconds);
  // Moves device time only, to and fro.
  void shiftDeviceTime(double seconds) { _deviceShift += static_cast<int64_t>(seconds * 1000); }

 private:
  bool _held = false;
  double _heldSeconds = 0, _heldFrom = 0;
  int64_t _heldEpoch = 0;  // then
  int64_t _deviceShift = 0;
  int64_t _start;
  bool _ownZone = false;
  int _zoneOffset = 0;
};

}  // namespace rt
