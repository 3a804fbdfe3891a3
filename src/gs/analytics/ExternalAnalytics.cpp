/*
 * Bridges to an analytics class that is looked up by name at run time, and to a revenue server.
 * The constructor settles which of the two exist; afterwards trackEvent goes through forward to
 * the class, and trackMTX builds a report and gives it to the sender. Where one is absent, its
 * calls do nothing.
 */
#include "gs/analytics/ExternalAnalytics.h"

#include "gs/core/APIError.h"
#include "gs/di/Service.h"

namespace gs {

const rt::Class& ExternalAnalytics::type() {
  static const rt::Class& type =
      service<ExternalAnalytics, DeviceOnlyPersistence, Environment, SystemServices, HttpManager,
              StateManager>("com.orvo.gs.analytics.ExternalAnalytics");
  return type;
}
RT_CLASS(ExternalAnalytics)

ExternalAnalytics::ExternalAnalytics(rt::Ref<DeviceOnlyPersistence> persistence,
                                     rt::Ref<Environment> environment, rt::Ref<SystemServices> system,
                                     rt::Ref<HttpManager> http, rt::Ref<StateManager> state)
    : _system(std::move(system)), _state(std::move(state)) {
  const rt::Value& settings = environment->startupInfo()["analytics"];
  if (settings["id"]) _id = rt::toText(settings["id"]);
  if (const std::string& server = settings["revenue"].text(); !server.empty())
    _sender = rt::make<RecordTransaction>(std::move(http), server);
  // The environment is given away here, so the settings have to be read before.
  _helper = PlatformHelperFactory::getPlatformHelper(std::move(persistence), std::move(environment), _state);
  try {
    _manager = rt::Class::find(MANAGER);
    if (!_manager) throw APIError("There is no class %s", MANAGER);
    _manager->run("sharedInstance");
  } catch (const std::exception& error) {
    // Needed when the class was found but "sharedInstance" failed: forward must not go on using
    // it.
    _manager = nullptr;
    _logger.warn("Unable to grab analytics manager using reflection", error);
  }
}

rt::Value ExternalAnalytics::forward(std::string_view operation, const rt::Value::List& arguments) const {
  if (!_manager) return {};
  // An operation that the class lacks is logged and gives an empty value, but what an existing one
  // throws goes on to the caller. trackEvent catches it.
  if (_manager->hasOperation(operation)) return _manager->run(operation, arguments);
  _logger.warn("Missing method %s in Analytics", operation);
  return {};
}

void ExternalAnalytics::trackEvent(std::string_view id, const rt::Value& values) {
  try {
    rt::Value own = rt::Value::object();
    for (const auto& [name, value] : values.members()) own.set(name, value);
    forward("trackEvent", {id, own});
  } catch (const std::exception& error) {
    _logger.error("Error during ExternalAnalytics.trackEvent", error);
  }
}

void ExternalAnalytics::trackMTX(const MTXTrackingData& record) {
  if (!_sender) return;
  // The session is given in seconds and BaseSession takes milliseconds. The factor is a double
  // because 1700000000 * 1000 doesn't fit an int; id() divides again and gives "1700000000".
  ExternalSession session(1000.0 * forward("getSessionId").integer());
  session.appId = _id;
  const MTXInternalTrackingData report(record, session, *_system, *_helper, *_state);
  // Checked here because generateRequestParams raises an APIError for an invalid report.
  if (report.isValid()) return _sender->send(report);
  _logger.error("tracking data is not valid. pid:%s, mid:%s, appid:%s, sid:%s", record.productId,
                report.marketId, report.appId, report.sessionId);
}

}  // namespace gs
