#pragma once

#include "gs/di/Bootstrap.h"
#include "gs/state/AbstractStateManager.h"

namespace gs {

// In a browser nothing of the state is kept on the device: each start gets it from the server, for the player
// whom the page names.
class WebStateManager : public AbstractStateManager, public Bootstrappable {
 public:
  using AbstractStateManager::AbstractStateManager;

  std::string_view bootstrapKey() const override { return "s2"; }
  rt::Value bootstrapRequest() override;
  void bootstrap(const rt::Value& answer) override;

  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  std::string_view persistableName() const override { return "com.orvo.gs.state.WebStateManager"; }

 protected:
  void onCreated() override;
  const char* getProtocolName() const override { return "wsu"; }
  rt::Value createReqParams() override;
  bool isConnectedBy(const rt::Value&) const override { return true; }

 private:
  rt::Value _agentId;
};

}  // namespace gs
