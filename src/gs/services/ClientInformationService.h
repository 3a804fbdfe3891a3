#pragma once

#include "gs/connection/OOBManager.h"
#include "gs/ops/StateManager.h"
#include "gs/persist/Persistence.h"
#include "gs/services/ClientInformation.h"
#include "gs/system/Environment.h"
#include "gs/system/SystemServices.h"

namespace gs {

// Sends its record with each request until the server has answered it, once a run and after each change.
class ClientInformationService : public ClientInformation, public OOBSource, public Persistable {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  ClientInformationService(rt::Ref<Environment> environment, rt::Ref<OOBManager> oob,
                           rt::Ref<SystemServices> system, rt::Ref<DeviceOnlyPersistence> persistence,
                           rt::Ref<StateManager> state);

  void setIdentifier(std::string_view name, const rt::Value& value) override;
  const rt::Value& getIdentifier(std::string_view name) const override { return _identifiers[name]; }
  rt::Value getMap() const override;

  rt::Value oobBuildRequest() override;
  void oobProcessResponse(const rt::Value& answer) override;

  std::string_view persistableName() const override {
    return "com.orvo.gs.services.ClientInformationService";
  }
  uint32_t persistableVersion() const override { return 0; }
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;
  rt::Value persist(std::string_view key) override;

 private:
  void buildRecord();

  rt::Ref<Environment> _environment;
  rt::Ref<SystemServices> _system;
  rt::Ref<Persistence> _persistence;
  rt::Ref<StateManager> _state;
  rt::Value _identifiers = rt::Value::object();
  rt::Value _record;
  rt::Value _sent;
  bool _isDone = false;
};

}  // namespace gs
