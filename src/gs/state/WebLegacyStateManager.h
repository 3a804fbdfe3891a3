#pragma once

#include "gs/di/Bootstrap.h"
#include "gs/state/DefaultStateManager.h"

namespace gs {

// In a browser the state lies in the store, with all else that a win changes, so that a page that is closed
// can't part them. The server has its copy for others as well, and the newer of both holds at the start.
class WebLegacyStateManager : public DefaultStateManager, public Bootstrappable {
 public:
  WebLegacyStateManager(rt::Ref<Environment> environment, rt::Ref<SystemServices> system,
                        rt::Ref<MandatoryPersistence> persistence, rt::Ref<Connection> connection)
      : DefaultStateManager(std::move(environment), std::move(system), std::move(persistence),
                            std::move(connection)) {}

  std::string_view bootstrapKey() const override { return "s1"; }
  rt::Value bootstrapRequest() override { return rt::Value::object({{"0", state()}}); }
  void bootstrap(const rt::Value& answer) override;
  rt::Value persist(std::string_view key) override;

  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
};

}  // namespace gs
