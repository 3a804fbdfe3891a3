#pragma once

#include "features/GameQuestions.h"
#include "gs/persist/Persistence.h"
#include "runtime/core/Clock.h"
#include "runtime/core/EventDispatcher.h"
#include "runtime/core/Timers.h"

namespace match {

class FlowPersistence;
class GrantLedger;
class RewardsManager;
class Singleton;
class User;

// What live features are made with. All of it outlives them.
struct FeatureServices {
  explicit FeatureServices(Singleton& game);

  // Brings back what a feature has kept, and keeps it from now on; nothing happens without services.
  template <class Persistable>
  void keep(Persistable& feature) const {
    if (persistence) feature.keepIn(*persistence);
  }

  rt::EventDispatcher& bus;
  rt::Clock& clock;
  rt::Timers& timers;
  GameQuestions& questions;
  User& user;
  GrantLedger& ledger;
  RewardsManager& rewards;
  FlowPersistence& flow;
  gs::Persistence* persistence;
};

}  // namespace match
