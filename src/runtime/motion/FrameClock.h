#pragma once

#include <vector>

#include "runtime/core/Object.h"
#include "runtime/motion/Tweens.h"

namespace rt {

// Something that moves on with the frames while it is on a frame clock: a particle system, a frame clip, a
// skeleton.
class Animated {
 public:
  virtual ~Animated() = default;
  virtual void advance(double seconds) = 0;
};

// Moves on what was put on it, in order of joining. It runs during a game pause too. What is disposed falls
// off by itself; what joins during an advance waits for the next one. It has tweens and calls of its own,
// even by default, which neither a pause nor a new level touches.
class FrameClock : public Tweens {
 public:
  FrameClock();

  // The object and its moving side; `add(*clip)` for a class that is both.
  void add(Object& object, Animated& animated);
  template <class T>
  void add(T& object) {
    add(object, object);
  }
  void remove(const Object& object);
  bool has(const Object& object) const;
  void advance(double seconds);

 private:
  struct Entry {
    Weak<Object> object;
    Animated* animated;
  };
  std::vector<Entry> _entries;
};

}  // namespace rt
