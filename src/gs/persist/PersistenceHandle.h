#pragma once

#include <functional>
#include <string>

#include "runtime/core/Object.h"

namespace gs {

// One object's registration with a `Persistence`. Letting go of it changes nothing: the registration stands
// until `unregister` or the object's end.
class PersistenceHandle : public rt::Object {
 public:
  using Done = std::function<void(bool written)>;

  // False once the object couldn't be recovered or written.
  virtual bool ok() const = 0;
  virtual const std::string& key() const = 0;
  // Hands the object's state to the store now, not on the next tick. The callback hears when it has reached
  // the disk, or that it won't.
  virtual void persist(Done callback = {}) = 0;
  virtual void unregister() = 0;
};

}  // namespace gs
