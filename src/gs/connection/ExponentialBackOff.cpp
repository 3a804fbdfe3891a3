#include "gs/connection/ExponentialBackOff.h"

#include <algorithm>

namespace gs {

ExponentialBackOff::ExponentialBackOff(rt::Ref<SystemServices> system, int32_t initialBackOff,
                                       int32_t maxBackOff, double randomizationFactor, double multiplier)
    : _system(std::move(system)),
      _initialBackOff(initialBackOff),
      _maxBackOff(maxBackOff),
      _randomizationFactor(randomizationFactor),
      _multiplier(multiplier),
      _currentBackOff(initialBackOff) {}

int32_t ExponentialBackOff::nextBackOff() {
  const double current = _currentBackOff;
  const double delta = _randomizationFactor * current;
  _currentBackOff = static_cast<int32_t>(std::min(current * _multiplier, double(_maxBackOff)));
  return _system->randomInt(static_cast<int32_t>(current - delta),
                            static_cast<int32_t>(std::min(current + delta, double(_maxBackOff))));
}

}  // namespace gs
