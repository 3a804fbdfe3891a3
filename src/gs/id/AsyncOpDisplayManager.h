#pragma once

#include "gs/backend/Backend.h"
#include "gs/id/DisplayManager.h"
#include "gs/ops/StateManager.h"
#include "gs/persist/Persistence.h"
#include "gs/system/Environment.h"
#include "runtime/core/Numbers.h"

namespace gs {

class AsyncOpDisplayManager : public DisplayManager, public Persistable {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  AsyncOpDisplayManager(rt::Ref<AsyncOpManager> manager, rt::Ref<Backend> backend,
                        rt::Ref<DeviceOnlyPersistence> persistence, rt::Ref<StateManager> state,
                        rt::Ref<SystemServices> system, rt::Ref<Environment> environment);

  std::optional<std::string> displayName() const override;
  std::string displayImage() const override { return _image ? rt::toText(_image) : _defaultImage; }
  rt::Value displayData() const override { return _data ? _data : rt::Value::object(); }

  void refreshDisplay(Success success, Failure failure) override;
  void changeDisplayName(std::string_view name, Success success, Failure failure) override;
  void changeDisplayImage(std::string_view url, Success success, Failure failure) override;
  void changeDisplayData(const rt::Value& data, Success success, Failure failure) override;
  void changeDisplay(std::string_view name, std::string_view url, const rt::Value& data, Success success,
                     Failure failure) override;
  void getDisplayInfo(const std::vector<std::string>& ids, Success success, Failure failure) override;

  // Named after another service, as its records on players' devices are.
  std::string_view persistableName() const override { return "com.orvo.gs.id::AsyncOpIdentityManager"; }
  uint32_t persistableVersion() const override { return 2; }
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;
  rt::Value persist(std::string_view key) override;

 private:
  // Its answer is the profile as it is now.
  void change(std::string_view operation, const rt::Value& parameters, Success success, Failure failure);
  rt::Value internalSetDisplay(const rt::Value& answer);

  rt::Ref<AsyncOpManager> _manager;
  rt::Ref<Backend> _backend;
  rt::Ref<Persistence> _persistence;
  rt::Ref<SystemServices> _system;
  // A face for players who have none.
  std::string _defaultImage;
  rt::Value _name, _image, _data;
};

}  // namespace gs
