#pragma once

#include <string_view>

#include "gs/persist/Persistable.h"
#include "gs/persist/PersistenceHandle.h"
#include "runtime/core/EventDispatcher.h"

namespace gs {

// Keeps objects across runs of the game. Many requests for one object in a tick make one write.
//
//   _handle = persistence.registerSource(*this);  // calls `recover` when there is something to recover
//   persistence.persist(*this);                   // after each change
//
// An "error" event, with the text as "message" and the number as "errorID", tells of a write that failed.
class Persistence : public rt::EventDispatcher {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.persist.Persistence";
  static constexpr std::string_view ERROR = "error";

  // Raises an APIError for a key that is taken. Without a key the object's `persistableName` is used.
  virtual rt::Ref<PersistenceHandle> registerSource(Persistable& source, std::string_view key = {}) = 0;
  // Everything that is registered; the object under that key; or that object, registered without a key.
  // Raises an APIError for one that isn't registered.
  virtual void persist() = 0;
  virtual void persist(std::string_view key) = 0;
  void persist(const Persistable& source) { persist(source.persistableName()); }
  // Brings to the disk what the store has been given, not what still waits for the next tick.
  virtual void commit() = 0;
  // Writes what waits for the next tick, then commits, and returns when all of it is on the disk: for a won
  // level, a purchase and leaving the app. False when something couldn't be written; it stays due.
  virtual bool saveNow() = 0;
  // Brings to the disk all that was asked for, but nobody waits for it.
  virtual void hurry() {}
  virtual bool isSupported() const = 0;
};

// Keeps things only where the device itself has a place for them.
class DeviceOnlyPersistence : public Persistence {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.persist.DeviceOnlyPersistence";
};

// Keeps things on every platform, so also wherever the other does.
class MandatoryPersistence : public DeviceOnlyPersistence {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.persist.MandatoryPersistence";
};

}  // namespace gs
