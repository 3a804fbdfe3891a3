#pragma once

#include <map>

#include "gs/backend/KnownBackend.h"
#include "gs/server/GameServer.h"
#include "gs/system/Environment.h"
#include "gs/system/Runtime.h"
#include "gs/system/SystemServices.h"
#include "runtime/core/Class.h"

namespace gs {

// The door of a server that runs in the game itself, as long as no other one's address is set: nobody waits
// for an answer that never comes. Its world lies in the data folder, under "server".
class LocalBackend : public KnownBackend {
 public:
  static constexpr std::string_view FOLDER = "server";

  LocalBackend(rt::Ref<Environment> environment, rt::Ref<SystemServices> system,
               rt::Ref<DeviceOnlyPersistence> persistence, rt::Ref<Runtime> runtime);

  void connect(Connected success, Failed) override { success(); }
  void sendRequest(const BackendRequest& request) override;
  void cancelRequest(uint32_t id) override;

  GameServer& server() const { return *_server; }

  std::string_view persistableName() const override { return type().name(); }

  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void onCreated() override { recoverClientId(); }
  virtual rt::Value answer(const std::string& name, const rt::Value& params);

 private:
  void deliver(const BackendRequest& request);

  rt::Ref<SystemServices> _system;
  const rt::Clock& _clock;
  rt::Ref<GameServer> _server;
  std::map<uint32_t, SystemServices::TimerId> _requests;
};

}  // namespace gs
