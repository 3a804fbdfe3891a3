/*
 * Stores flag values and dispatches CHANGE once the write is done; setting the same value again
 * stays silent.
 */
#include "gs/core/Debug.h"

namespace gs {

rt::Value Debug::setDebug(std::string_view flag, const rt::Value& value) {
  rt::Value previous = _flags[flag];
  if (value.isSame(previous)) return previous;
  _flags.set(flag, value);
  dispatchEventWith(CHANGE);
  return previous;
}

void Debug::clear() {
  _flags.clear();
  dispatchEventWith(CHANGE);
}

}  // namespace gs
