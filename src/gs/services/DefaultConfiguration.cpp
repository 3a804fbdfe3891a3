#include "gs/services/DefaultConfiguration.h"

#include "gs/companion/CompanionUtils.h"
#include "gs/core/APIError.h"
#include "gs/core/DataUtils.h"
#include "gs/core/OverlayUtils.h"
#include "gs/di/Service.h"

namespace gs {
namespace {

constexpr std::string_view FROM_COMPANION[] = {CompanionCommand::UPDATE_CONFIGURATION,
                                               CompanionCommand::RESET_CONFIGURATION};

}  // namespace

const rt::Class& DefaultConfiguration::type() {
  static const rt::Class& type =
      service<DefaultConfiguration, Environment, DeviceOnlyPersistence, OOBManager,
              CompanionMessagesNotifier>("com.orvo.gs.configuration.DefaultConfiguration");
  return type;
}
RT_CLASS(DefaultConfiguration)

DefaultConfiguration::DefaultConfiguration(rt::Ref<Environment> environment,
                                           rt::Ref<DeviceOnlyPersistence> persistence,
                                           rt::Ref<OOBManager> oob,
                                           rt::Ref<CompanionMessagesNotifier> companion)
    : _persistence(std::move(persistence)),
      _companion(std::move(companion)),
      _updatesDisabled(static_cast<bool>(environment->startupInfo()["disableConfigUpdates"])) {
  const rt::Value& shipped = environment->startupInfo()["config0"];
  if (!shipped.isNone() && !shipped.isObject()) {
    throw APIError("Invalid config0: Expected Object, got %s", DataUtils::typeName(shipped));
  }
  setConfig(shipped.isObject() ? DataUtils::cloneData(shipped) : rt::Value::object());
  _persistence->registerSource(*this);
  oob->registerSource("c", *this);
  for (const std::string_view message : FROM_COMPANION) _companion->registerReceiver(*this, message);
}

void DefaultConfiguration::onDispose() {
  for (const std::string_view message : FROM_COMPANION) _companion->unregister(*this, message);
  Configuration::onDispose();
}

void DefaultConfiguration::setConfig(const rt::Value& config) {
  _config = config;
  _public = config.clone();
  _overlaid = _overlay ? config.clone() : rt::Value();
  if (_overlay) OverlayUtils::apply(_overlaid, _overlay);
}

// Overlays that follow each other add up until the server changes something.
void DefaultConfiguration::setOverlay(const rt::Value& overlay) {
  _overlay = overlay;
  if (_overlay) {
    if (_overlaid.isNone()) _overlaid = _config.clone();
    OverlayUtils::apply(_overlaid, _overlay);
  }
  dispatchEventWith(CHANGE);
}

void DefaultConfiguration::onCompanionDataReceived(std::string_view messageType, const rt::Value& data) {
  if (messageType == CompanionCommand::RESET_CONFIGURATION) {
    if (!_overlay.isNone()) setOverlay(nullptr);
    return;
  }
  if (!data["overlay"].isObject()) return;
  setOverlay(data["overlay"]);
  if (data["modifyConfig"] != true) return;
  // What is tried out from here on doesn't stay by itself.
  _config = _overlaid.clone();
  _public = _config.clone();
  _isChangedByHand = true;
  _persistence->persist(*this);
}

rt::Value DefaultConfiguration::oobBuildRequest() {
  if (_updatesDisabled) return rt::Value::object({{"cmd", "ign"}});
  switch (std::exchange(_message, Message::none)) {
    case Message::none:
      return {};
    case Message::acknowledge:
      return rt::Value::object({{"a", _version}});
    case Message::askForAll:
      return rt::Value::object({{"cmd", "sfc"}});
    case Message::begin:
      return rt::Value::object({{"cmd", "bsp"}});
  }
  return {};
}

// A question that got lost is asked again with the next request.
void DefaultConfiguration::oobRequestFailed(const rt::Value& sent) {
  if (_message != Message::none) return;
  if (sent["cmd"] == "bsp") _message = Message::begin;
  if (sent["cmd"] == "sfc") _message = Message::askForAll;
}

void DefaultConfiguration::oobProcessResponse(const rt::Value& answer) {
  if (_updatesDisabled) return;
  if (answer.has("l")) {
    _labels = rt::Value::list();
    for (const rt::Value& each : answer["l"].items()) {
      if (!each.isNone()) _labels.push(rt::toText(each));
    }
  }
  if (answer.has("d")) {
    takeDelta(answer);
  } else if (answer.has("c")) {
    take(answer["c"], answer["v"].integer());
  } else if (answer.has("a") && answer["a"].integer() == _version) {
    _message = Message::none;
  }
}

void DefaultConfiguration::takeDelta(const rt::Value& answer) {
  const int32_t version = answer["v"].integer();
  if (version == _version) {
    _message = Message::acknowledge;
  } else if (answer["b"].integer() != _version) {
    _message = Message::askForAll;
  } else {
    take(DataUtils::applyDelta(_config, answer["d"]), version);
  }
}

void DefaultConfiguration::take(const rt::Value& config, int32_t version) {
  if (!config.isObject()) throw APIError("The server's settings are no object");
  setConfig(config);
  _version = version;
  _isChangedByHand = false;
  _message = Message::acknowledge;
  _persistence->persist(*this);
  dispatchEventWith(CHANGE);
}

void DefaultConfiguration::recover(std::string_view, uint32_t storedVersion, const rt::Value& blob) {
  // What never came from a server may be older than what this release brings.
  _isChangedByHand = blob["byHand"].boolean();
  if (storedVersion < 1 || !(blob["version"] || _isChangedByHand) || !blob["config"].isObject()) return;
  _version = blob["version"].integer();
  setConfig(blob["config"]);
  _message = _version ? static_cast<Message>(blob["oob"].integer()) : Message::begin;
  if (blob["labels"].isList()) _labels = blob["labels"];
}

rt::Value DefaultConfiguration::persist(std::string_view) {
  rt::Value entry = rt::Value::object(
      {{"version", _version}, {"config", _config}, {"oob", static_cast<int>(_message)}, {"labels", _labels}});
  if (_isChangedByHand) entry.set("byHand", true);
  return entry;
}

}  // namespace gs
