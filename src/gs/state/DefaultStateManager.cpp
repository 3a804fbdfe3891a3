#include "gs/state/DefaultStateManager.h"

#include <algorithm>
#include <stdexcept>

#include "gs/core/DataUtils.h"
#include "gs/core/GSEvent.h"
#include "gs/core/SocialUtils.h"
#include "gs/di/Service.h"
#include "runtime/core/Failure.h"
#include "runtime/core/Json.h"
#include "runtime/core/Numbers.h"

namespace gs {
namespace {

constexpr double sendDelay = 5;

StateManager::Text textOf(const rt::Value& value) {
  if (value.isNone()) return std::nullopt;
  return rt::toText(value);
}

[[noreturn]] void unsupported(const char* member) {
  throw std::runtime_error(std::string("Unsupported API: ") + member);
}

}  // namespace

// What an operation wants to happen once it has succeeded.
struct DefaultStateManager::Services : SyncOpServices {
  void afterCommit(std::function<void()> call) override { calls.push_back(std::move(call)); }
  std::vector<std::function<void()>> calls;
};

const rt::Class& DefaultStateManager::type() {
  static const rt::Class& type =
      service<DefaultStateManager, Environment, SystemServices, DeviceOnlyPersistence, Connection>(
          "com.orvo.gs.state.DefaultStateManager");
  return type;
}
RT_CLASS(DefaultStateManager)

DefaultStateManager::DefaultStateManager(rt::Ref<Environment> environment, rt::Ref<SystemServices> system,
                                         rt::Ref<DeviceOnlyPersistence> persistence,
                                         rt::Ref<Connection> connection)
    : _environment(std::move(environment)),
      _system(std::move(system)),
      _persistence(std::move(persistence)),
      _connection(std::move(connection)),
      _logger("com.orvo.gs.state.DefaultStateManager"),
      _opFactory(ClassFactory::of<SyncOp>("syncOp", _environment)),
      _backOff(_system) {
  for (const auto& [name, type] : {std::pair("UpdateCurrencyOp", "com.orvo.gs.currency.UpdateCurrencyOp"),
                                   {"UpdateQuestsOp", "com.orvo.gs.quests.UpdateQuestsOp"}})
    _opFactory.addFactory(name, rt::Value::object({{"class", type}}));
}

void DefaultStateManager::onCreated() {
  _persistence->registerSource(*this);
  if (_state.isAbsent()) {
    const rt::Value& first = _environment->startupInfo()["state0"];
    if (!first.isNone() && !first.isObject()) throw APIError("Invalid state0");
    _state = rt::Value::object({{"u", first.isObject() ? DataUtils::cloneData(first) : rt::Value::object()}});
    _syncOpCount = 0;
    save();
  }
  _system->on(SystemEvent::ACTIVATE, *this, [this](rt::Event&) { _backOff.reset(); });
}

const rt::Value& DefaultStateManager::userState() const {
  checkNotReentrant();
  return _state["u"];
}

bool DefaultStateManager::isSocialConnected() const {
  return static_cast<bool>(_state["social"]["connected"]);
}

StateManager::Text DefaultStateManager::socialNetwork() const {
  return textOf(_state["social"]["network"]);
}

StateManager::Text DefaultStateManager::socialNetworkId() const {
  return textOf(_state["social"]["networkId"]);
}

StateManager::Text DefaultStateManager::socialId() const {
  const Text network = socialNetwork(), id = socialNetworkId();
  if (!isSocialConnected() || !network || !id) return std::nullopt;
  return std::string(SocialUtils::cleanNetwork(*network)) + *id;
}

void DefaultStateManager::update() {
  unsupported("update()");
}

void DefaultStateManager::setSocialId(const Text&) {
  unsupported("set socialId()");
}

void DefaultStateManager::checkNotReentrant() const {
  if (_isExecutingSyncOp) throw APIError("GS API is not reentrant");
}

void DefaultStateManager::verifyIntegrity() const {
  const int32_t difference = _currentVersion - _baseVersion;
  if (difference < 0) throw std::logic_error("versionDifference < 0");
  if (difference == 0 && !_baseState.isNone())
    throw std::logic_error("versionDifference == 0 && baseState != null");
  if (difference != _syncOpCount) throw std::logic_error("versionDifference != syncOpCount");
}

void DefaultStateManager::syncOp(std::string_view name, const rt::Value& params) {
  checkNotReentrant();
  verifyIntegrity();
  const rt::Value parameters = params.isNone() ? rt::Value::object() : DataUtils::cloneData(params);
  const rt::Value next = DataUtils::cloneData(_state);
  rt::Ref<SyncOp> operation = _opFactory.instantiate<SyncOp>(name);
  Services services;
  _isExecutingSyncOp = true;
  try {
    rt::Value user = next["u"];
    operation->execute(user, parameters, services);
    // Anything else could neither be saved nor sent.
    DataUtils::validate(user);
    _isExecutingSyncOp = false;
  } catch (const std::exception& error) {
    _isExecutingSyncOp = false;
    _logger.error("Executing syncOp %s", name, error);
    throw;
  } catch (...) {
    _isExecutingSyncOp = false;
    throw;
  }
  ++_syncOpCount;
  if (_baseVersion == _currentVersion) _baseState = _state;
  _state = next;
  ++_currentVersion;
  save();
  schedule();
  for (const auto& call : services.calls) rt::Failure::guard("what follows an operation", call);
}

void DefaultStateManager::asyncOp(std::string_view name, const rt::Value& params, Done callback) {
  checkNotReentrant();
  verifyIntegrity();
  if (!_pendingAsyncOp.isNone()) {
    throw APIError("AsyncOp(%s) called while waiting for previous AsyncOp(%s)", name, _pendingAsyncOp["an"]);
  }
  _pendingAsyncOp = rt::Value::object({{"an", name}});
  if (!params.isNone()) _pendingAsyncOp.set("ap", DataUtils::cloneData(params));
  _pendingAsyncOpCallback = [this, name = std::string(name), callback = std::move(callback)](bool success) {
    if (success && name == "_sc") dispatchEventWith(GSEvent::SOCIAL_CONNECT);
    if (success && name == "_sd") dispatchEventWith(GSEvent::SOCIAL_DISCONNECT);
    if (callback) callback(success);
  };
  // Somebody waits for it, whatever has failed before.
  _nextAllowedRetry = 0;
  schedule();
}

bool DefaultStateManager::schedule() {
  if (_isWaitingForServerResponse) return true;
  const bool isRecoveryDue = _baseVersion == 0 && !_isStateRecoveryCheckCompleted;
  if (!isRecoveryDue && _baseVersion == _currentVersion && _pendingAsyncOp.isNone()) return false;
  _system->clearTimeout(_pendingExecution);
  const double delay = std::max(sendDelay, _nextAllowedRetry - _system->runtimeInMilliseconds());
  _pendingExecution = _system->setTimeout(*this, delay, [this, isRecoveryDue] {
    _pendingExecution = 0;
    isRecoveryDue ? askForState() : sendUpdate();
  });
  return true;
}

void DefaultStateManager::send(std::string_view name, rt::Value body,
                               void (DefaultStateManager::*answer)(const rt::Value&)) {
  _connection->post(name, std::move(body),
                    [self = rt::Weak<DefaultStateManager>(this), answer](const rt::Value& outcome) {
                      rt::Ref<DefaultStateManager> manager = self.get();
                      if (manager) ((*manager).*answer)(outcome);
                    });
  _isWaitingForServerResponse = true;
}

void DefaultStateManager::sendUpdate() {
  rt::Value body = rt::Value::object({{"v", _baseVersion}});
  if (_baseVersion == 0) body.set("s", _baseState.isNone() ? _state : _baseState);
  _serverSyncOpCount = _syncOpCount;
  if (_serverSyncOpCount > 0) {
    _serverSyncOpState = _state;
    if (_sendFullState) {
      body.set("s", _state);
    } else {
      body.set("sd", DataUtils::getDelta(_baseState, _state));
    }
    body.set("sn", _syncOpCount);
  }
  _sentAsyncOp = _pendingAsyncOp;
  for (const auto& [key, value] : _sentAsyncOp.members()) body.set(key, value);
  send("stu", body, &DefaultStateManager::onUpdateAnswer);
}

void DefaultStateManager::onUpdateAnswer(const rt::Value& outcome) {
  _isWaitingForServerResponse = false;
  bool isAsyncOpDone = false;
  try {
    verifyIntegrity();
    const rt::Value& answer = outcome["params"];
    if (!outcome["success"]) {
      backOff();
    } else if (!answer["s"]) {
      _logger.error("Server error in %s: %s", toString(), outcome["statusCode"]);
      backOff();
    } else {
      _backOff.reset();
      isAsyncOpDone = acknowledge(answer);
    }
  } catch (const std::exception& error) {
    _logger.error("Exception while handling a response: %s", toString(), error);
    backOff();
  }
  const rt::Value sent = std::exchange(_sentAsyncOp, nullptr);
  Done callback;
  if (!sent.isNone() && sent.isSame(_pendingAsyncOp)) {
    _pendingAsyncOp = nullptr;
    callback = std::exchange(_pendingAsyncOpCallback, nullptr);
  }
  const bool isDue = schedule();
  if (callback) {
    try {
      callback(isAsyncOpDone);
    } catch (const std::exception& error) {
      _logger.error("AsyncOp callback exception: op=%s", sent["an"], error);
    }
  }
  if (!isDue) sendState(GSStateEvent::SYNCED);
}

// Tells whether the asynchronous operation has succeeded that the request carried.
bool DefaultStateManager::acknowledge(const rt::Value& answer) {
  const rt::Value& changes = answer["ad"];
  const bool isAsyncOpDone = !_sentAsyncOp.isNone() && !changes.isNone();
  // First of all, since it may fail: then nothing has been acknowledged.
  const rt::Value changed =
      isAsyncOpDone ? DataUtils::applyDelta(_state, DataUtils::cloneData(changes)) : _state;
  if (_serverSyncOpCount > 0) {
    _syncOpCount -= _serverSyncOpCount;
    _baseVersion += _serverSyncOpCount;
    _baseState = _baseVersion == _currentVersion ? rt::Value(nullptr) : _serverSyncOpState;
    _sendFullState = false;
  }
  _serverSyncOpCount = 0;
  _serverSyncOpState = nullptr;
  if (isAsyncOpDone) {
    _state = changed;
    ++_baseVersion;
    ++_currentVersion;
  }
  if (answer["cmd"] == "get") _sendFullState = true;
  _isAnsweredHere = !hasServer();
  save();
  if (isAsyncOpDone && changes.size() > 0) sendState(GSStateEvent::CHANGE);
  return isAsyncOpDone;
}

void DefaultStateManager::askForState() {
  send("srcv", rt::Value::object(), &DefaultStateManager::onStateAnswer);
}

void DefaultStateManager::onStateAnswer(const rt::Value& outcome) {
  _isWaitingForServerResponse = false;
  if (!outcome["success"]) {
    backOff();
  } else {
    _backOff.reset();
    const rt::Value& user = outcome["params"]["u"];
    if (user) sendState(GSStateEvent::RECOVERED, rt::Value::object({{"recoveredState", user}}));
    _isStateRecoveryCheckCompleted = true;
    _isAnsweredHere = !hasServer();
    save();
  }
  schedule();
}

void DefaultStateManager::backOff() {
  _nextAllowedRetry = _system->runtimeInMilliseconds() + _backOff.nextBackOff();
}

void DefaultStateManager::sendState(std::string_view event, rt::Value data) {
  data.set("isSocialConnected", isSocialConnected());
  GSStateEvent state(event, data);
  dispatchEvent(state);
}

void DefaultStateManager::replaceState(int32_t version, const rt::Value& state) {
  _currentVersion = _baseVersion = version;
  _state = state.isObject() ? state : rt::Value::object();
  if (!_state["u"].isObject()) _state.set("u", rt::Value::object());
  _baseState = nullptr;
  _syncOpCount = _serverSyncOpCount = 0;
}

void DefaultStateManager::recover(std::string_view, uint32_t storedVersion, const rt::Value& blob) {
  if (!blob["s"].isObject()) throw APIError("The saved record has no state");
  const int32_t count = storedVersion == 0 ? static_cast<int32_t>(blob["oj"].size()) : blob["oc"].integer();
  const int32_t base = blob["bv"].integer(), current = blob["v"].integer();
  replaceState(current, blob["s"]);
  _isStateRecoveryCheckCompleted = static_cast<bool>(blob["srcv"]);
  _sendFullState = static_cast<bool>(blob["full"]);
  _isAnsweredHere = static_cast<bool>(blob["here"]);
  if (base < current && current - base == count && blob["bs"].isObject()) {
    _baseVersion = base;
    _baseState = blob["bs"];
    _syncOpCount = count;
  } else if (base != current || count != 0) {
    // What the server misses can't be told any more.
    _sendFullState = true;
  }
  if (_isAnsweredHere && hasServer()) beginAnew();
}

bool DefaultStateManager::hasServer() const {
  return static_cast<bool>(_environment->startupInfo()["http"]["url"]);
}

// A server knows nothing of this state, and may hold an older one of the same player.
void DefaultStateManager::beginAnew() {
  replaceState(0, _state);
  _isStateRecoveryCheckCompleted = _sendFullState = _isAnsweredHere = false;
  save();
}

rt::Value DefaultStateManager::persist(std::string_view) {
  rt::Value blob = rt::Value::object({{"bv", _baseVersion},
                                      {"bs", _baseState},
                                      {"v", _currentVersion},
                                      {"s", _state},
                                      {"oc", _syncOpCount},
                                      {"srcv", _isStateRecoveryCheckCompleted}});
  if (_sendFullState) blob.set("full", true);
  if (_isAnsweredHere) blob.set("here", true);
  return blob;
}

// Names and sizes: what the player owns is nobody's business.
std::string DefaultStateManager::toString() const {
  const auto size = [](const rt::Value& state) { return rt::writeJson(state).size(); };
  return sprintf(
      "[DefaultStateManager: current=(%s,%s bytes), base=(%s,%s bytes), server=(%s,%s bytes), "
      "pendingSyncOps=%s, pendingAsyncOp=%s, pendingExecution=%s, waitingForResponse=%s, executingSyncOp=%s",
      _currentVersion, size(_state), _baseVersion, size(_baseState), _baseVersion + _serverSyncOpCount,
      size(_serverSyncOpState), _syncOpCount, _pendingAsyncOp["an"], _pendingExecution != 0,
      _isWaitingForServerResponse, _isExecutingSyncOp);
}

}  // namespace gs
