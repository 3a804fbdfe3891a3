#pragma once

#include "gs/backend/Backend.h"
#include "gs/persist/Persistence.h"

namespace gs {

// A backend that gives this client an id. The id outlives the run.
class KnownBackend : public Backend, public Persistable {
 public:
  bool isConnected() const override { return true; }
  std::string clientId() const override { return _clientId; }

  uint32_t persistableVersion() const override { return 1; }
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;
  rt::Value persist(std::string_view key) override;

 protected:
  explicit KnownBackend(rt::Ref<DeviceOnlyPersistence> persistence) : _persistence(std::move(persistence)) {}
  // Brings back the id of an earlier run.
  void recoverClientId() { _persistence->registerSource(*this); }
  void takeClientId(const std::string& id);

 private:
  void setClientId(const std::string& id);

  rt::Ref<Persistence> _persistence;
  std::string _clientId;
};

}  // namespace gs
