/*
 * Declares the manager of competitions that asks the server through async operations and keeps the
 * last answers on hand. The public calls build parameters and pass them to ask(), or to
 * getEvents() for the settings of the events, while persist() and recover() save and restore the
 * fields they share.
 */
#pragma once

#include "gs/backend/Backend.h"
#include "gs/ops/StateManager.h"
#include "gs/persist/Persistence.h"
#include "gs/pvp/PVPEventManager.h"
#include "gs/services/Configuration.h"

namespace gs {

class AsyncOpPVPEventManager : public PVPEventManager, public Persistable {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  AsyncOpPVPEventManager(rt::Ref<Backend> backend, rt::Ref<AsyncOpManager> manager,
                         rt::Ref<Configuration> configuration, rt::Ref<DeviceOnlyPersistence> persistence,
                         rt::Ref<SystemServices> system, rt::Ref<StateManager> state);

  std::string userId() override;
  rt::Value getEvents(Success success, Failure failure) override;
  // The known events stay and are still returned; just the next getEvents() goes to the server
  // whatever their age.
  void forgetEvents() override { _isConfigurationChanged = true; }
  rt::Value getCachedInfo(std::string_view eventId) override;
  rt::Value getGroup(std::string_view eventId, Success success, Failure failure) override;
  rt::Value fetchGroupInfo(std::string_view eventId, Success success, Failure failure) override;
  rt::Value updateScore(std::string_view eventId, Success success, Failure failure) override;
  rt::Value updateLevelScore(std::string_view eventId, int levelId, Success success,
                             Failure failure) override;
  rt::Value claimReward(std::string_view eventId, Success success, Failure failure) override;
  rt::Value calculateReward(std::string_view eventId, Success success, Failure failure) override;
  rt::Value ackReward(std::string_view eventId, Success success, Failure failure) override;

  std::string_view persistableName() const override { return "com.orvo.gs.pvp.AsyncOpPVPEventManager"; }
  // Saved with the record and handed back to recover(), which converts lower versions. A new
  // layout needs a higher number and a conversion there.
  uint32_t persistableVersion() const override { return 2; }
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;
  rt::Value persist(std::string_view key) override;

 private:
  // Stands for a score that belongs to no level, and is then not sent. A real level can't have
  // this id.
  static constexpr int NO_LEVEL = -1;

  rt::Ref<AsyncOpHelper> helper(Success success, Failure failure) const;
  // With `orKnown` the caller hears what is known when the answer has no group.
  rt::Value ask(std::string_view operation, const rt::Value& parameters, Success success, Failure failure,
                bool orKnown = false);
  // Not const, since it may change the player's id and notes the score in the stored group.
  rt::Value scoreParameters(std::string_view eventId, int levelId = NO_LEVEL);
  void noteScore(const rt::Value& group, const rt::Value& score) const;
  // What is stored for the event, as a copy the caller may keep.
  rt::Value known(std::string_view eventId) const;
  void setEvents(const rt::Value& answer);
  void forgetExpired();

  rt::Ref<Backend> _backend;
  rt::Ref<AsyncOpManager> _manager;
  rt::Ref<Persistence> _persistence;
  rt::Ref<SystemServices> _system;
  rt::Ref<StateManager> _state;
  // By event: what the server says of it, and the last group.
  rt::Value _events = rt::Value::object(), _answers = rt::Value::object();
  // Starts as true and isn't saved, so the first getEvents() after a start asks the server even
  // when the restored events are recent.
  bool _isConfigurationChanged = true;
  // Epoch milliseconds of the last usable answer; 0 when there has been none.
  double _lastRefresh = 0;
  // Whose groups these are.
  std::string _userId;
  Logger _logger{"com.orvo.gs.pvp.AsyncOpPVPEventManager"};
};

}  // namespace gs
