/*
 * Moves a list of objects on, then its own tweens. remove only blanks an entry, and advance takes
 * the blanks out after its round, so removing during the round shifts nothing.
 */
#include "runtime/motion/FrameClock.h"

#include <algorithm>

#include "runtime/core/Failure.h"

namespace rt {

FrameClock::FrameClock() : Tweens(Ease::linear) {}

void FrameClock::add(Object& object, Animated& animated) {
  if (!has(object)) _entries.push_back({&object, &animated});
}

void FrameClock::remove(const Object& object) {
  for (Entry& entry : _entries) {
    if (entry.object == &object) entry.object = nullptr;
  }
}

bool FrameClock::has(const Object& object) const {
  return std::any_of(_entries.begin(), _entries.end(),
                     [&](const Entry& entry) { return entry.object == &object; });
}

void FrameClock::advance(double seconds) {
  // Read by index, because add may move the list meanwhile. The reference holds the object through
  // its own advance.
  for (size_t i = 0, count = _entries.size(); i < count; ++i) {
    Ref<Object> keep(_entries[i].object.get());
    if (keep) Failure::guard("an animation", [&] { _entries[i].animated->advance(seconds); });
  }
  _entries.erase(
      std::remove_if(_entries.begin(), _entries.end(), [](const Entry& entry) { return !entry.object; }),
      _entries.end());
  update(seconds);
}

}  // namespace rt
