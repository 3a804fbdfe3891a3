#pragma once

#include "gs/ops/SyncOp.h"
#include "runtime/core/Class.h"

namespace match {

// What a change of the player's state works on. `state` is a copy that takes the old one's place when the
// change has gone well; until then nobody may ask the services for anything, so whatever others are to hear
// waits in `services.afterCommit`.
struct StateChange {
  rt::Value& state;
  const rt::Value& parameters;
  gs::SyncOpServices& services;
};

// Gives a function that changes the state the name by which the start-up descriptor knows it.
template <void (*Run)(const StateChange&)>
class Operation : public gs::SyncOp {
 public:
  void execute(rt::Value& state, const rt::Value& parameters, gs::SyncOpServices& services) override {
    Run({state, parameters, services});
  }
  static bool known(std::string_view name) {
    rt::Class::define<Operation>(name, rt::Object::type()).interface(INTERFACE);
    return true;
  }
};

}  // namespace match
