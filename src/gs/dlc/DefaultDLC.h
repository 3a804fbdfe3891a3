#pragma once

#include "gs/connection/Connection.h"
#include "gs/core/Logger.h"
#include "gs/dlc/DLC.h"
#include "gs/services/Configuration.h"
#include "gs/system/Environment.h"
#include "gs/system/Runtime.h"
#include "runtime/system/NativeModules.h"

namespace gs {

// The module "com.orvo.dlc.DLC" has a function of the same name for each of these, and tells of its downloads
// by status events: the event's name as "level", its record as JSON in "code".
class DefaultDLC : public DLC {
 public:
  static constexpr std::string_view MODULE = "com.orvo.dlc";

  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  DefaultDLC(rt::Ref<Environment> environment, rt::Ref<Connection> connection,
             rt::Ref<Configuration> configuration, rt::Ref<Runtime> runtime);

  void start(std::string_view dlcId = DEFAULT_DLC_ID, const rt::Value& manifest = {}, int priority = 1,
             bool forceUpdate = false) override;
  std::string resolvePath(std::string_view filename, bool dlcPriority = false) override;
  rt::Value getDirectoryListing(std::string_view dirName) override;
  void setFileDownloadPriority(std::string_view filename, int priority,
                               std::string_view dlcId = DEFAULT_DLC_ID) override;
  void fetchManifest(std::string_view dlcId = DEFAULT_DLC_ID) override;

 protected:
  void onCreated() override;

 private:
  // Null when there are none.
  rt::Value settingsOf(const std::string& dlcId, const rt::Value& manifest);
  void tellNoConnection(const std::string& dlcId, const rt::Value& outcome);
  void onStatus(rt::Event& event);

  rt::Ref<Connection> _connection;
  rt::Ref<Configuration> _configuration;
  rt::Ref<rt::NativeContext> _native;
  const int _timeout;
  // By pack, the first that was given.
  rt::Value _manifests = rt::Value::object();
  Logger _logger{"com.orvo.gs.dlc.DefaultDLC"};
};

}  // namespace gs
