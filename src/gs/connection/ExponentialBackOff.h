#pragma once

#include <cstdint>

#include "gs/system/SystemServices.h"

namespace gs {

// How long to wait before the next try: longer after each, and never just as long as others wait.
class ExponentialBackOff {
 public:
  explicit ExponentialBackOff(rt::Ref<SystemServices> system, int32_t initialBackOff = 10000,
                              int32_t maxBackOff = 300000, double randomizationFactor = 0.5,
                              double multiplier = 2);

  // In milliseconds.
  int32_t nextBackOff();
  void reset() { _currentBackOff = _initialBackOff; }

 private:
  rt::Ref<SystemServices> _system;
  int32_t _initialBackOff;
  int32_t _maxBackOff;
  double _randomizationFactor;
  double _multiplier;
  int32_t _currentBackOff;
};

}  // namespace gs
