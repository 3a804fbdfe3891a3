#pragma once

#include <map>

#include "gs/backend/KnownBackend.h"
#include "gs/system/SystemServices.h"
#include "runtime/core/Class.h"

namespace gs {

// Stands in for the server as long as no address is set, so that nobody waits for an answer that never comes.
// It takes every change of the player's state and knows the state by version; what only a real server can do
// it refuses with a reason.
class LocalBackend : public KnownBackend {
 public:
  LocalBackend(rt::Ref<SystemServices> system, rt::Ref<DeviceOnlyPersistence> persistence)
      : KnownBackend(std::move(persistence)), _system(std::move(system)) {}

  void connect(Connected success, Failed) override { success(); }
  void sendRequest(const BackendRequest& request) override;
  void cancelRequest(uint32_t id) override;

  // The newest one, and its version.
  const rt::Value& state() const;
  int32_t version() const { return _states.empty() ? 0 : _states.rbegin()->first; }

  std::string_view persistableName() const override { return type().name(); }

  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override { recoverClientId(); }
  // What a server would answer.
  virtual rt::Value answer(const std::string& name, const rt::Value& params);

 private:
  void deliver(const BackendRequest& request);
  rt::Value updateState(const rt::Value& update);

  rt::Ref<SystemServices> _system;
  std::map<uint32_t, SystemServices::TimerId> _requests;
  // The newest one, and the one that it came from: the device builds upon that again when the answer gets
  // lost.
  std::map<int32_t, rt::Value> _states;
};

}  // namespace gs
