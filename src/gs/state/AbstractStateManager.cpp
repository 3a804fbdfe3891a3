#include "gs/state/AbstractStateManager.h"

#include <stdexcept>

#include "gs/core/DataUtils.h"
#include "gs/core/GSEvent.h"
#include "gs/core/SocialUtils.h"
#include "runtime/core/Numbers.h"

namespace gs {
namespace {

constexpr double UPDATE_DELAY = 500, SHORTEST_RUN = 5000;
constexpr int REQUEST_TIMEOUT = 5000;
// Where the first way keeps its state.
constexpr std::string_view PRIMARY = "com.orvo.gs.state.DefaultStateManager";

std::string kindOf(const rt::Value& payload) {
  if (payload.isNone()) return "null";
  return payload.isList() ? sprintf("delta(%s)", payload.size()) : "full";
}

}  // namespace

AbstractStateManager::AbstractStateManager(rt::Ref<Connection> connection, rt::Ref<SystemServices> system,
                                           rt::Ref<Environment> environment,
                                           rt::Ref<DeviceOnlyPersistence> persistence)
    : _localRecord(rt::make<StateRecord>(*persistence, "com.orvo.gs.state.LocalState")),
      _baseRecord(rt::make<StateRecord>(*persistence, "com.orvo.gs.state.BaseState")),
      _sendingRecord(rt::make<StateRecord>(*persistence, "com.orvo.gs.state.ServerUpdateState")),
      _local(*_localRecord),
      _base(*_baseRecord),
      _sending(*_sendingRecord),
      _isSocialIdDirty(!_local["sid"].isNone()),
      _updateDelay(environment->startupInfo()["sm"]["update"].number()
                       ? environment->startupInfo()["sm"]["update"].number()
                       : UPDATE_DELAY),
      _logger("com.orvo.gs.state.AbstractStateManager"),
      _connection(std::move(connection)),
      _system(std::move(system)),
      _environment(std::move(environment)),
      _persistence(std::move(persistence)),
      _backOff(_system) {}

void AbstractStateManager::onCreated() {
  const rt::Value& info = _environment->startupInfo();
  if (!_base["bs"].isObject()) _base.set("bs", rt::Value::object());
  _persistence->registerSource(*this, info["version"] == 2 ? PRIMARY : persistableName());
  if (_local["s"].isNone()) {
    const rt::Value& first = info["state0_v2"].isNone() ? info["state0"] : info["state0_v2"];
    if (!first.isNone() && !first.isObject()) throw APIError("Invalid state0");
    initState(first.isObject() ? DataUtils::cloneData(first) : rt::Value::object());
  }
  // It was on its way when the app ended.
  if (!_sending["sds"].isNone()) update();
  _system->on(SystemEvent::ACTIVATE, *this, [this](rt::Event&) { _backOff.reset(); });
  for (const SystemEvent::Name leaving : {SystemEvent::DEACTIVATE, SystemEvent::EXITING})
    _system->on(leaving, *this, [this](rt::Event&) { leave(); });
}

void AbstractStateManager::initState(const rt::Value& state) {
  _local.set("s", state);
}

void AbstractStateManager::unsupported(const char* member) {
  throw std::runtime_error(std::string("Unsupported API: ") + member);
}

const rt::Value& AbstractStateManager::userState() const {
  if (_local["s"].isNone()) throw APIError("state object has not been created yet");
  return _local["s"];
}

void AbstractStateManager::update() {
  _local.setDirty();
  scheduleRequest(_updateDelay);
}

StateManager::Text AbstractStateManager::socialId() const {
  return isSocialConnected() ? Text(_local["sid"].text()) : std::nullopt;
}

void AbstractStateManager::setSocialId(const Text& socialId) {
  const Text old = this->socialId();
  if (old == socialId) return;
  if (_base["ssc"] && !old)
    throw APIError("Cannot change social id without a successful disconnect from server new=%s", *socialId);
  if (old && socialId)
    throw APIError("Cannot change social id without disconnecting first old=%s new=%s", *old, *socialId);
  if (socialId && !SocialUtils::isValidSocialId(*socialId))
    throw APIError("Invalid socialId '%s'", *socialId);
  _local.set("sid", socialId ? rt::Value(*socialId) : rt::Value(nullptr));
  _isSocialIdDirty = true;
  scheduleRequest(_updateDelay);
}

// ---- Between runs

void AbstractStateManager::persistenceFlush() {
  for (StateRecord* each : {&_local, &_sending, &_base}) each->flush();
}

void AbstractStateManager::recover(std::string_view, uint32_t storedVersion, const rt::Value& blob) {
  _isMigrating = static_cast<bool>(blob["mig"]);
  if (storedVersion >= 2) return;
  // The first way has used both numbers, and knows the server's state by its version.
  if (storedVersion == 0 || blob.has("bv")) {
    const rt::Value& account = blob["s"].has("social") ? blob["s"]["social"] : blob["social"];
    _local.set("s", DataUtils::objectOr(blob["s"]["u"]));
    _base.set("bs", DataUtils::objectOr(blob["bs"]["u"]));
    if (!account["networkId"].isNone() && (!account.has("connected") || account["connected"]))
      _local.set("sid", std::string(SocialUtils::cleanNetwork(account["network"].text("fb"))) +
                            rt::toText(account["networkId"]));
    _sending.set("sfu", true);
    _isMigrating = true;
  } else {
    for (const char* each : {"s", "sid", "sv"}) _local.set(each, DataUtils::orNull(blob[each]));
    for (const char* each : {"bs", "ssc"}) _base.set(each, DataUtils::orNull(blob[each]));
    for (const char* each : {"sfu", "sds", "req"}) _sending.set(each, DataUtils::orNull(blob[each]));
  }
  _isSocialIdDirty = isSocialConnected();
  persistenceFlush();
}

// ---- Requests

void AbstractStateManager::leave() {
  if (_system->runtimeInMilliseconds() >= SHORTEST_RUN) scheduleRequest(-1);
}

void AbstractStateManager::scheduleRequest(double delay) {
  persistenceFlush();
  if (_isProcessing) return;
  if (delay < 0) return request();
  // Later changes don't put it off.
  const double due = _system->runtimeInMilliseconds() + delay;
  if (_timer && due >= _due) return;
  _system->clearTimeout(_timer);
  _timer = _system->setTimeout(*this, delay, [this] { request(); });
  _due = due;
}

void AbstractStateManager::request() {
  _system->clearTimeout(std::exchange(_timer, 0));
  _isProcessing = true;
  if (_sending["sds"].isNone()) {
    const rt::Value payload = _sending["sfu"] ? userState() : DataUtils::getDelta(_base["bs"], userState());
    _sending.set("sds", DataUtils::cloneData(payload));
  }
  _sending.set("sfu", false);
  send();
  persistenceFlush();
}

rt::Value AbstractStateManager::createReqParams() {
  rt::Value params = rt::Value::object();
  if (isSocialConnected()) params.set("s", _local["sid"]);
  if (_local["sv"]) params.set("v", _local["sv"]);
  const rt::Value& payload = _sending["sds"];
  if (!payload.isList() || payload.size() > 0) params.set("u", payload);
  return params;
}

void AbstractStateManager::send() {
  rt::Value params = createReqParams();
  if (_isMigrating) params.set("m", 1);
  const int number = _sending["req"].integer() + 1;
  _sending.set("req", number);
  _isSocialIdDirty = false;
  _logger.debug("-> v=%s u=%s", _local["sv"], kindOf(_sending["sds"]));
  _connection->post(
      getProtocolName(), params,
      [self = rt::Weak<AbstractStateManager>(this), number](const rt::Value& outcome) {
        if (self) self->onAnswer(number, outcome);
      },
      REQUEST_TIMEOUT);
}

void AbstractStateManager::onAnswer(int number, const rt::Value& outcome) {
  // A late one must not overwrite what has come since.
  if (number != _sending["req"].integer()) return;
  _system->clearTimeout(std::exchange(_timer, 0));
  _system->clearTimeout(std::exchange(_retry, 0));
  const rt::Value& answer = outcome["params"];
  if (!outcome["success"] || !answer["s"]) {
    const int delay = _backOff.nextBackOff();
    _logger.debug("<- Error, retry in %sms: %s", delay,
                  outcome["error"].isNone() ? answer["error"]["m"] : outcome["error"]);
    _retry = _system->setTimeout(*this, delay, [this] {
      _retry = 0;
      _isProcessing = false;
      scheduleRequest(_updateDelay);
    });
    return;
  }
  _backOff.reset();
  accept(answer);
  if (!shouldResendStateUpdate()) return;
  _logger.debug("Resending update");
  scheduleRequest(_updateDelay);
}

void AbstractStateManager::accept(const rt::Value& answer) {
  _isProcessing = _isMigrating = false;
  const rt::Value sent = _sending["sds"];
  _base.set("bs", sent.isList() ? DataUtils::applyDelta(_base["bs"], sent) : sent);
  _sending.set("sds", nullptr);
  bool isChanged = applyChanges(answer["u"]);
  _logger.debug("<%s v=%s sc=%s u=%s", isChanged ? "=" : "-", answer["v"], answer["sc"], kindOf(answer["u"]));
  const bool isWholeDue = answer["v"].isNone(), isNewer = !isWholeDue && answer["v"] != _local["sv"];
  if (isWholeDue) {
    _sending.set("sfu", true);
    scheduleRequest(_updateDelay);
  } else if (isNewer) {
    _local.set("sv", answer["v"]);
    update();
  }
  const bool isConnected = static_cast<bool>(answer["sc"]);
  if (answer.has("sc") && isConnected != static_cast<bool>(_base["ssc"])) {
    dispatchEventWith(isConnected ? GSEvent::SOCIAL_CONNECT : GSEvent::SOCIAL_DISCONNECT);
    isChanged = true;
  }
  _base.set("ssc", isConnected);
  persistenceFlush();
  if (isChanged) sendState(GSStateEvent::CHANGE, answer);
  if (!isWholeDue && !isNewer) sendState(GSStateEvent::SYNCED, answer);
}

bool AbstractStateManager::applyChanges(const rt::Value& changes) {
  if (changes.isObject()) {
    _local.set("s", DataUtils::cloneData(changes));
    _base.set("bs", changes);
    return true;
  }
  if (changes.size() == 0) return false;
  try {
    const rt::Value base = DataUtils::applyDelta(_base["bs"], DataUtils::cloneData(changes));
    // The game holds this very object.
    DataUtils::applyDeltaInPlace(_local["s"], DataUtils::cloneData(changes));
    _local.setDirty();
    _base.set("bs", base);
  } catch (const std::exception& error) {
    _logger.error("The server's changes don't fit; it gets the whole state", error);
    _sending.set("sfu", true);
    update();
    return false;
  }
  return true;
}

void AbstractStateManager::sendState(std::string_view event, const rt::Value& answer) {
  GSStateEvent state(event, rt::Value::object({{"isSocialConnected", isConnectedBy(answer)}}));
  dispatchEvent(state);
}

}  // namespace gs
