#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "gs/connection/Connection.h"
#include "gs/connection/ExponentialBackOff.h"
#include "gs/core/Logger.h"
#include "gs/di/Injector.h"
#include "gs/ops/ClassFactory.h"
#include "gs/ops/StateManager.h"
#include "gs/ops/SyncOp.h"
#include "gs/persist/Persistence.h"
#include "gs/system/SystemServices.h"

namespace gs {

// Keeps the player's state on the device and brings the server after it. Only operations change the state:
// each works on a copy, which becomes the state when the operation has succeeded. What the server has
// acknowledged is the base; everything since then is sent as one change, together with the number of
// operations in it, again and again until it is acknowledged.
//
// States are never changed in place: base, sent and current state share what they have in common.
class DefaultStateManager : public StateManager, public Persistable, public Lifecycle {
 public:
  DefaultStateManager(rt::Ref<Environment> environment, rt::Ref<SystemServices> system,
                      rt::Ref<DeviceOnlyPersistence> persistence, rt::Ref<Connection> connection);

  void onStartup() override { schedule(); }

  const rt::Value& userState() const override;
  const rt::Value& state() const override { return _state; }
  bool isSocialConnected() const override;
  Text socialNetwork() const override;
  Text socialNetworkId() const override;
  Text socialId() const override;
  void syncOp(std::string_view name, const rt::Value& params = nullptr) override;
  void asyncOp(std::string_view name, const rt::Value& params = nullptr, Done callback = {}) override;
  void update() override;
  void setSocialId(const Text& socialId) override;

  ClassFactory& opFactory() { return _opFactory; }
  int32_t currentVersion() const { return _currentVersion; }
  std::string toString() const;

  std::string_view persistableName() const override { return type().name(); }
  uint32_t persistableVersion() const override { return 1; }
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;
  rt::Value persist(std::string_view key) override;

  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override;
  // A state from the server, known to both sides under that version.
  void replaceState(int32_t version, const rt::Value& state);
  void sendState(std::string_view event, rt::Value data = {});

 private:
  struct Services;

  void checkNotReentrant() const;
  void verifyIntegrity() const;
  bool hasServer() const;
  void beginAnew();
  void save() { _persistence->persist(*this); }

  // False when there is nothing to say.
  bool schedule();
  void send(std::string_view name, rt::Value body, void (DefaultStateManager::*answer)(const rt::Value&));
  void sendUpdate();
  void onUpdateAnswer(const rt::Value& outcome);
  bool acknowledge(const rt::Value& answer);
  void askForState();
  void onStateAnswer(const rt::Value& outcome);
  void backOff();

  rt::Ref<Environment> _environment;
  rt::Ref<SystemServices> _system;
  rt::Ref<DeviceOnlyPersistence> _persistence;
  rt::Ref<Connection> _connection;
  Logger _logger;
  ClassFactory _opFactory;
  ExponentialBackOff _backOff;

  int32_t _currentVersion = 0;
  rt::Value _state;
  // What the server has acknowledged; none while that is the current state.
  int32_t _baseVersion = 0;
  rt::Value _baseState = nullptr;
  int32_t _syncOpCount = 0;
  // What the request under way carries.
  int32_t _serverSyncOpCount = 0;
  rt::Value _serverSyncOpState = nullptr;
  rt::Value _pendingAsyncOp = nullptr;
  rt::Value _sentAsyncOp = nullptr;
  Done _pendingAsyncOpCallback;

  SystemServices::TimerId _pendingExecution = 0;
  double _nextAllowedRetry = 0;
  bool _isWaitingForServerResponse = false;
  bool _isExecutingSyncOp = false;
  bool _sendFullState = false;
  bool _isStateRecoveryCheckCompleted = false;
  // The answers came from the device itself: no server knows of them.
  bool _isAnsweredHere = false;
};

}  // namespace gs
