#pragma once

#include <functional>

#include "runtime/core/Object.h"
#include "runtime/core/Value.h"

namespace gs {

// What the state manager offers to operations.
class SyncOpServices {
 public:
  virtual ~SyncOpServices() = default;
  // Runs once the new state stands and may be read and changed again, still before `syncOp` returns, in the
  // order of these calls; never when the operation fails. What one of them gets wrong costs nobody else
  // anything.
  virtual void afterCommit(std::function<void()> call) = 0;
};

// One way to change the player's state, known by name. It runs once, at once, on a copy of the state: when it
// throws, nothing has happened.
class SyncOp : public rt::Object {
 public:
  static constexpr const char* INTERFACE = "com.orvo.gs.SyncOp";
  virtual void execute(rt::Value& state, const rt::Value& parameters, SyncOpServices& services) = 0;
};

}  // namespace gs
