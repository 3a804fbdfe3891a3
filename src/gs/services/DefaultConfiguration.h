#pragma once

#include "gs/companion/CompanionServices.h"
#include "gs/connection/OOBManager.h"
#include "gs/persist/Persistence.h"
#include "gs/services/Configuration.h"
#include "gs/system/Environment.h"

namespace gs {

// Begins with the descriptor's "config0" or with what the server sent in an earlier run, and follows the
// server's changes: as deltas, or whole where it has lost the thread. A developers' tool may lay changes over
// them, and make them stay.
class DefaultConfiguration : public Configuration,
                             public OOBSource,
                             public Persistable,
                             public CompanionDataReceiver {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  DefaultConfiguration(rt::Ref<Environment> environment, rt::Ref<DeviceOnlyPersistence> persistence,
                       rt::Ref<OOBManager> oob, rt::Ref<CompanionMessagesNotifier> companion);

  const rt::Value& data() const override { return _overlay ? _overlaid : _public; }
  const rt::Value& labels() const override { return _labels; }
  const rt::Value& overlay() const override { return _overlay; }
  void setOverlay(const rt::Value& overlay) override;

  rt::Value oobBuildRequest() override;
  void oobProcessResponse(const rt::Value& answer) override;
  void oobRequestFailed(const rt::Value& sent) override;

  void onCompanionDataReceived(std::string_view messageType, const rt::Value& data) override;

  std::string_view persistableName() const override {
    return "com.orvo.gs.configuration.DefaultConfiguration";
  }
  uint32_t persistableVersion() const override { return 1; }
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;
  rt::Value persist(std::string_view key) override;

 protected:
  void onDispose() override;

 private:
  // What to tell the server next. The numbers are saved.
  enum class Message { none = 0, acknowledge = 1, askForAll = 2, begin = 3 };

  void takeDelta(const rt::Value& answer);
  void take(const rt::Value& config, int32_t version);
  void setConfig(const rt::Value& config);

  rt::Ref<Persistence> _persistence;
  rt::Ref<CompanionMessagesNotifier> _companion;
  bool _updatesDisabled;
  // By a developer, so that it comes back even if no server has ever sent anything.
  bool _isChangedByHand = false;
  int32_t _version = 0;
  rt::Value _config;
  // Copies for readers.
  rt::Value _public;
  rt::Value _overlaid;
  rt::Value _overlay;
  rt::Value _labels = rt::Value::list();
  Message _message = Message::begin;
};

}  // namespace gs
