#pragma once

#include "gs/connection/OOBManager.h"
#include "gs/persist/Persistence.h"
#include "gs/services/ClientInformation.h"

namespace gs {

// Asks for the server's record once a run, keeps it, and confirms each version until the server has heard it.
class ServerInformationService : public ServerInformation, public OOBSource, public Persistable {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  ServerInformationService(rt::Ref<OOBManager> oob, rt::Ref<MandatoryPersistence> persistence);

  const rt::Value& cohort() const override { return _data["cohort"]; }
  rt::Value getMap() const override;

  rt::Value oobBuildRequest() override;
  void oobProcessResponse(const rt::Value& answer) override;

  std::string_view persistableName() const override {
    return "com.orvo.gs.services.ServerInformationService";
  }
  uint32_t persistableVersion() const override { return 0; }
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;
  rt::Value persist(std::string_view key) override;

 private:
  rt::Ref<Persistence> _persistence;
  rt::Value _data = nullptr;
  int32_t _version = -1;
  int32_t _acknowledged = -1;
  bool _isAsking = true;
};

}  // namespace gs
