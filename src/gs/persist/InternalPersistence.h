#pragma once

#include "gs/persist/Persistence.h"

namespace gs {

// What a registration asks of the persistence that made it.
class InternalPersistence : public MandatoryPersistence {
 public:
  virtual void unregister(PersistenceHandle& handle) = 0;
  virtual void store(PersistenceHandle& handle, const rt::Value& entry, PersistenceHandle::Done callback) = 0;
};

}  // namespace gs
