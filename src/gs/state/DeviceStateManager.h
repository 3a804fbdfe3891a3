#pragma once

#include "gs/state/AbstractStateManager.h"

namespace gs {

class DeviceStateManager : public AbstractStateManager {
 public:
  using AbstractStateManager::AbstractStateManager;

  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  std::string_view persistableName() const override { return "com.orvo.gs.state.DeviceStateManager"; }

 protected:
  void onCreated() override;
  const char* getProtocolName() const override { return "dsu"; }
  rt::Value createReqParams() override;
  void initState(const rt::Value& state) override;
  // An id that was set during a request.
  bool shouldResendStateUpdate() override;
};

}  // namespace gs
