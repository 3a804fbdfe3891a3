#pragma once

#include "gs/connection/Connection.h"
#include "gs/connection/ExponentialBackOff.h"
#include "gs/core/Logger.h"
#include "gs/ops/StateManager.h"
#include "gs/state/StateRecord.h"
#include "gs/system/Environment.h"
#include "gs/system/SystemServices.h"

namespace gs {

// The second way to keep the player's state: the game changes it in place and calls `update`. What differs
// from the state that the server has confirmed goes there half a second later, again and again until it's
// accepted, also after a restart. The server answers with a tag for what it has now, and with changes of its
// own.
//
// What the first way has kept on this device is taken over. There is no way back.
class AbstractStateManager : public StateManager, public Persistable {
 public:
  AbstractStateManager(rt::Ref<Connection> connection, rt::Ref<SystemServices> system,
                       rt::Ref<Environment> environment, rt::Ref<DeviceOnlyPersistence> persistence);

  const rt::Value& userState() const override;
  bool isSocialConnected() const override { return !_local["sid"].isNone(); }
  void update() override;
  Text socialId() const override;
  void setSocialId(const Text& socialId) override;

  // Of the first way.
  const rt::Value& state() const override { unsupported("get state()"); }
  Text socialNetwork() const override { unsupported("get socialNetwork()"); }
  Text socialNetworkId() const override { unsupported("get socialNetworkId()"); }
  void syncOp(std::string_view, const rt::Value&) override { unsupported("syncOp()"); }
  void asyncOp(std::string_view, const rt::Value&, Done) override { unsupported("asyncOp()"); }

  uint32_t persistableVersion() const override { return 2; }
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;
  // The rest lies in records of its own.
  rt::Value persist(std::string_view) override { return rt::Value::object({{"mig", true}}); }

 protected:
  void onCreated() override;
  // Below 0 at once.
  void scheduleRequest(double delay);
  virtual const char* getProtocolName() const = 0;
  virtual rt::Value createReqParams();
  // The first state of a new player.
  virtual void initState(const rt::Value& state);
  virtual bool shouldResendStateUpdate() { return false; }
  virtual bool isConnectedBy(const rt::Value& answer) const { return static_cast<bool>(answer["sc"]); }

  const Environment& environment() const { return *_environment; }
  void persistenceFlush();

  rt::Ref<StateRecord> _localRecord, _baseRecord, _sendingRecord;
  // The state "s", the social id "sid" and the server's tag "sv".
  StateRecord& _local;
  // What the server has, "bs", and whether it takes the player for connected, "ssc".
  StateRecord& _base;
  // Whether the whole state is due, "sfu", what is on its way, "sds", and the number of the last request,
  // "req".
  StateRecord& _sending;
  bool _isSocialIdDirty = false;
  const double _updateDelay;
  Logger _logger;

 private:
  [[noreturn]] static void unsupported(const char* member);
  void leave();
  void request();
  void send();
  void onAnswer(int number, const rt::Value& outcome);
  void accept(const rt::Value& answer);
  // Whether the server had any.
  bool applyChanges(const rt::Value& changes);
  void sendState(std::string_view event, const rt::Value& answer);

  rt::Ref<Connection> _connection;
  rt::Ref<SystemServices> _system;
  rt::Ref<Environment> _environment;
  rt::Ref<DeviceOnlyPersistence> _persistence;
  ExponentialBackOff _backOff;
  SystemServices::TimerId _timer = 0, _retry = 0;
  double _due = 0;
  // From the request until its answer, or until the next try.
  bool _isProcessing = false;
  bool _isMigrating = false;
};

}  // namespace gs
