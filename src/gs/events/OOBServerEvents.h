#pragma once

#include "gs/connection/OOBManager.h"
#include "gs/core/Logger.h"
#include "gs/persist/Persistence.h"
#include "gs/services/PromotionServices.h"
#include "gs/system/SystemServices.h"

namespace gs {

// Takes the server's events from its answers, tells each of them once and in order, and lets the server know
// how far it has come. Before the library has started they wait.
class OOBServerEvents : public ServerEvents, public Persistable, public OOBSource, public Lifecycle {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  OOBServerEvents(rt::Ref<OOBManager> oob, rt::Ref<MandatoryPersistence> persistence,
                  rt::Ref<SystemServices> system);

  void onStartup() override;
  rt::Value oobBuildRequest() override;
  void oobProcessResponse(const rt::Value& answer) override;
  void oobRequestFailed(const rt::Value&) override { _sent = 0; }

  std::string_view persistableName() const override { return "com.orvo.gs.events.OOBServerEvents"; }
  uint32_t persistableVersion() const override { return 1; }
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;
  rt::Value persist(std::string_view key) override;

 private:
  void tellSoon();
  void tell();

  rt::Ref<SystemServices> _system;
  // Numbers of events: the last that was told, the last that the server knows of, and the last that came.
  int32_t _acknowledged = 0, _sent = 0, _seen = 0;
  rt::Value::List _queue;
  bool _isStarted = false;
  Logger _logger{"com.orvo.gs.events.OOBServerEvents"};
};

}  // namespace gs
