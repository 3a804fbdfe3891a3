#pragma once

#include "gs/di/Bootstrap.h"
#include "gs/state/DefaultStateManager.h"

namespace gs {

// In a browser nothing of the state is kept on the device: each start gets it from the server.
class WebLegacyStateManager : public DefaultStateManager, public Bootstrappable {
 public:
  using DefaultStateManager::DefaultStateManager;

  std::string_view bootstrapKey() const override { return "s1"; }
  rt::Value bootstrapRequest() override { return rt::Value::object({{"0", state()}}); }
  void bootstrap(const rt::Value& answer) override;

  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
};

}  // namespace gs
