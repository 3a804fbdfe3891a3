#include "gs/dlc/DefaultDLC.h"

#include "gs/di/Service.h"
#include "runtime/core/Json.h"
#include "runtime/system/NativeModules.h"

namespace gs {
namespace {

constexpr int PATIENCE = 5000;

struct Told {
  std::string_view native, event;
};
constexpr Told EVENTS[] = {{"event_dlc_init_error", DLCEvent::INIT_ERROR},
                           {"event_dlc_manifest_ready", DLCEvent::MANIFEST_READY},
                           {"event_dlc_manifest_error", DLCEvent::MANIFEST_ERROR},
                           {"event_dlc_file_ready", DLCEvent::FILE_READY},
                           {"event_dlc_file_error", DLCEvent::FILE_ERROR},
                           {"event_dlc_finished", DLCEvent::DLC_FINISHED}};

}  // namespace

const rt::Class& DefaultDLC::type() {
  static const rt::Class& type =
      service<DefaultDLC, Environment, Connection, Configuration, Runtime>("com.orvo.gs.dlc.DefaultDLC");
  return type;
}
RT_CLASS(DefaultDLC)

DefaultDLC::DefaultDLC(rt::Ref<Environment> environment, rt::Ref<Connection> connection,
                       rt::Ref<Configuration> configuration, rt::Ref<Runtime> runtime)
    : _connection(std::move(connection)),
      _configuration(std::move(configuration)),
      _native(runtime->system.modules.create(MODULE, std::string(MODULE) + ".DLC")),
      _timeout(environment->startupInfo()["timeout"] ? environment->startupInfo()["timeout"].integer()
                                                     : PATIENCE) {}

void DefaultDLC::onCreated() {
  if (!_native->isAvailable()) return _logger.debug("DefaultDLC: dlc not available");
  _native->on<&DefaultDLC::onStatus>(rt::NativeContext::STATUS, *this);
  for (const Told& each : EVENTS) _native->call("addEventListener", {each.native});
}

void DefaultDLC::onStatus(rt::Event& event) {
  const rt::Value record = rt::parseJson(event.data()["code"].text());
  for (const Told& each : EVENTS) {
    if (event.data()["level"] != each.native) continue;
    DLCEvent told(each.event);
    told.relativePath = record["relativePath"].text();
    told.absolutePath = record["absolutePath"].text();
    told.errorMessage = record["errorMessage"].text();
    told.errorCode = record["errorCode"].integer(DLCEvent::GENERAL_ERROR);
    told.dlcId = record["id"].text(std::string(DEFAULT_DLC_ID));
    dispatchEvent(told);
  }
}

// Only with a server at hand: the module would keep trying.
void DefaultDLC::start(std::string_view dlcId, const rt::Value& manifest, int priority, bool forceUpdate) {
  if (!_native->isAvailable()) return;
  const std::string id(dlcId.empty() ? DEFAULT_DLC_ID : dlcId);
  _logger.debug("DLC.start(%s, %s, %s)", id, rt::writeJson(manifest), priority);
  _connection->post(
      "nop", rt::Value::object(),
      [self = rt::Weak<DefaultDLC>(this), id, manifest, priority, forceUpdate](const rt::Value& outcome) {
        if (!self) return;
        if (!outcome["success"]) return self->tellNoConnection(id, outcome);
        self->_logger.debug("DLC.start callback: Success");
        const rt::Value settings = self->settingsOf(id, manifest);
        const rt::Value text = settings.isNone() ? rt::Value(nullptr) : rt::Value(rt::writeJson(settings));
        self->_native->call("start", {id, text, priority, forceUpdate});
      },
      _timeout);
}

rt::Value DefaultDLC::settingsOf(const std::string& dlcId, const rt::Value& manifest) {
  const rt::Value& all = _configuration->data()["__gs"]["dlc"];
  rt::Value settings = (all.has(dlcId) ? all[dlcId] : all).clone();
  if (!manifest.isNone()) {
    if (settings.has("manifest") || _manifests.has(dlcId)) {
      _logger.warn("manifest already exists. Can't override for dlcID: %s", dlcId);
    } else {
      _manifests.set(dlcId, manifest);
    }
  }
  if (!settings.has("manifest") && _manifests.has(dlcId)) settings.set("manifest", _manifests[dlcId]);
  return settings;
}

void DefaultDLC::tellNoConnection(const std::string& dlcId, const rt::Value& outcome) {
  const bool isLate = static_cast<bool>(outcome["timeout"]);
  const std::string reason = isLate ? sprintf("request timeout (client timeout set to %sms)", _timeout)
                                    : outcome["error"].text("null");
  isLate ? _logger.info("DLC.start callback: nop request: %s", reason)
         : _logger.error("DLC.start callback: Error from nop: %s", reason);
  DLCEvent event(DLCEvent::INIT_ERROR);
  event.errorMessage = "Connection error: " + reason;
  event.errorCode = isLate ? DLCEvent::TIMEOUT_ERROR : DLCEvent::CONNECTION_ERROR;
  event.dlcId = dlcId;
  dispatchEvent(event);
}

std::string DefaultDLC::resolvePath(std::string_view filename, bool dlcPriority) {
  return _native->call("resolvePath", {filename, dlcPriority}).text();
}

rt::Value DefaultDLC::getDirectoryListing(std::string_view dirName) {
  const rt::Value files = _native->call("getDirectoryListing", {dirName});
  return files.isList() ? files : rt::Value::list();
}

void DefaultDLC::setFileDownloadPriority(std::string_view filename, int priority, std::string_view dlcId) {
  _native->call("setFileDownloadPriority", {filename, priority, dlcId});
}

void DefaultDLC::fetchManifest(std::string_view dlcId) {
  _native->call("fetchManifest", {dlcId});
}

}  // namespace gs
