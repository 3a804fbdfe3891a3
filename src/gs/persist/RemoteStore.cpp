#include "gs/persist/RemoteStore.h"

#include <algorithm>

#include "gs/GS.h"
#include "gs/core/GSEvent.h"
#include "gs/di/Service.h"
#include "runtime/core/Failure.h"
#include "runtime/system/Compression.h"
#include "runtime/system/PackedValue.h"

namespace gs {
namespace {

constexpr const char* KEYS = "k";
constexpr int PROTOCOL = 1;
constexpr size_t SHORTEST_KEY = 4;
// In milliseconds. Without an answer for that long it's more than a hiccup.
constexpr double OUTAGE = 30000;
// A page may be closed before anything else changes, so it goes out again soon; after hours once a minute.
constexpr int FIRST_RETRY = 3000, LAST_RETRY = 60000;
constexpr double RETRY_SPREAD = 0.5, RETRY_GROWTH = 1.1;

std::string remoteKeyOf(const Environment& environment) {
  const rt::Value& id = environment.startupInfo()["socialId"];
  if (!id) throw APIError("Missing socialId in API descriptor");
  return id.text();
}

double orDefault(const rt::Value& delay, double otherwise) {
  return delay ? delay.number() : otherwise;
}

}  // namespace

const rt::Class& RemoteStore::type() {
  static const rt::Class& type =
      service<RemoteStore, Environment, SystemServices, Connection>("com.orvo.gs.store.RemoteStore");
  return type;
}
RT_CLASS(RemoteStore)

RemoteStore::RemoteStore(rt::Ref<Environment> environment, rt::Ref<SystemServices> system,
                         rt::Ref<Connection> connection)
    : AbstractStore(environment, &Current::debug()),
      _system(std::move(system)),
      _connection(std::move(connection)),
      _remoteKey(remoteKeyOf(*environment)),
      _backOff(_system, FIRST_RETRY, LAST_RETRY, RETRY_SPREAD, RETRY_GROWTH) {}

rt::Value RemoteStore::bootstrapRequest() {
  return rt::Value::object({{"k", _remoteKey}, {"V", PROTOCOL}});
}

void RemoteStore::bootstrap(const rt::Value& answer) {
  if (!answer["d"].isObject()) throw APIError("The server has no store for %s", _remoteKey);
  _agentId = answer["a"];
  _storeVersion = answer["v"];
  _pingPeriod = answer["p"].number();
  _flushDelay = orDefault(answer["f"], DEFAULT_FLUSH_DELAY);
  _confirmationDelay = orDefault(answer["c"], DEFAULT_CONFIRMATION_DELAY);
  _storePersisted = answer["d"].clone();
  initStore(packed(_storePersisted));
  if (!_timer) rest();
}

// ---- Names

std::string RemoteStore::mapKey(std::string_view key, bool writeAccess) {
  if (!initialized()) throw APIError("The store hasn't come from the server yet");
  if (key.find('.') == std::string_view::npos) return std::string(key);
  const rt::Value keys = getValue(KEYS);
  const rt::Value& known = keys.has(key) ? keys[key] : DataUtils::getProperty(keys, key);
  if (known.isText()) return known.text();
  return writeAccess ? createNewKey(key) : "";
}

// As few digits as tell it from all others.
std::string RemoteStore::createNewKey(std::string_view key) {
  rt::Value keys = getValue(KEYS);
  if (!keys.isObject()) keys = rt::Value::object();
  const std::string digits = rt::md5(key);
  const auto isTaken = [&keys](std::string_view fresh) {
    return std::ranges::any_of(keys.members(), [&](const auto& each) { return each.second.text() == fresh; });
  };
  size_t length = SHORTEST_KEY;
  while (isTaken(digits.substr(0, length))) {
    if (++length > digits.size()) throw APIError("There is no name left for '%s'", key);
  }
  keys.set(key, digits.substr(0, length));
  AbstractStore::setValue(KEYS, keys);
  return digits.substr(0, length);
}

// ---- Changes

void RemoteStore::setValue(std::string_view key, const rt::Value& value, Done callback) {
  if (callback) _waiting.push_back(std::move(callback));
  AbstractStore::setValue(key, value);
}

void RemoteStore::delValue(std::string_view key, Done callback) {
  if (callback) _waiting.push_back(std::move(callback));
  AbstractStore::delValue(key);
}

RemoteStore::Values RemoteStore::packed(const rt::Value& store) {
  Values values;
  for (const auto& [key, value] : store.members()) values.emplace(key, rt::packValue(value));
  return values;
}

rt::Value RemoteStore::whole() {
  rt::Value store = rt::Value::object();
  for (const auto& [key, bytes] : values()) store.set(key, rt::unpackValue(bytes).value_or(nullptr));
  return store;
}

void RemoteStore::didUpdateStore(std::string_view) {
  // It goes along with what is on its way, or follows it.
  if (_isAsking || std::exchange(_isFlushDue, true)) return;
  sendAfter(_flushDelay);
}

bool RemoteStore::commit() {
  if (!_isAsking && changes().size() > 0) {
    _isFlushDue = true;
    sendAfter(0);
  }
  return true;
}

void RemoteStore::whenSafe(std::function<void()> done) {
  const rt::Ref<Store> store = GS::isInitialized() ? GS::api().service<Store>() : nullptr;
  auto* remote = dynamic_cast<RemoteStore*>(store.get());
  if (!remote) return done();
  remote->_waiting.push_back([done = std::move(done)](bool) { done(); });
  remote->didUpdateStore({});
}

void RemoteStore::sendAfter(double delay) {
  _system->clearTimeout(_timer);
  _timer = _system->setTimeout(*this, delay, [this] {
    _timer = 0;
    send();
  });
}

void RemoteStore::rest() {
  if (_pingPeriod > 0) sendAfter(_pingPeriod);
}

void RemoteStore::send() {
  const bool isFlush = std::exchange(_isFlushDue, false),
             isConfirmation = std::exchange(_isConfirmationDue, false);
  const rt::Value store = whole();
  if (std::exchange(_isWholeWanted, false)) return sendRequest(store, store);
  const rt::Value delta = DataUtils::getDelta(_storePersisted, store);
  if (delta.size() > 0) return sendRequest(delta, store);
  if (isConfirmation) return sendRequest({}, {});
  if (!isFlush) return sendRequest(rt::Value::list(), {});
  tell(std::exchange(_waiting, {}));
  rest();
}

void RemoteStore::tell(const std::vector<Done>& callbacks) {
  for (const Done& each : callbacks) rt::Failure::guard("what follows a save", [&each] { each(true); });
}

void RemoteStore::sendRequest(const rt::Value& payload, const rt::Value& store) {
  _logger.debug("sendRequest invoked. Version: %s", _storeVersion);
  rt::Value request = rt::Value::object({{"a", _agentId}, {"k", _remoteKey}, {"v", _storeVersion}});
  if (!payload.isAbsent()) request.set("d", payload.clone());
  _storeForFlush = store;
  if (!store.isNone()) _sent = std::exchange(_waiting, {});
  _isAsking = true;
  _connection->post("rsc", request, [self = rt::Weak<RemoteStore>(this)](const rt::Value& outcome) {
    if (self) self->onAnswer(outcome);
  });
}

void RemoteStore::onAnswer(const rt::Value& outcome) {
  _isAsking = false;
  const rt::Value sent = std::exchange(_storeForFlush, {});
  const std::vector<Done> callbacks = std::exchange(_sent, {});
  bool isTaken = false;
  if (outcome["success"]) {
    rt::Failure::guard("the server's word on the store",
                       [&] { isTaken = processUpdateResponse(outcome["params"], sent); });
  } else {
    _logger.debug("No answer. Version: %s", _storeVersion);
  }
  const double now = _system->runtimeInMilliseconds();
  if (isTaken) {
    _backOff.reset();
    const double failingSince = std::exchange(_failingSince, {}).value_or(now);
    if (now - failingSince >= OUTAGE) dispatchEventWith(GSEvent::STORAGE_AVAILABLE);
    return tell(callbacks);
  }
  // They hear of the next attempt.
  _waiting.insert(_waiting.begin(), callbacks.begin(), callbacks.end());
  if (outcome["error"] == TAKEN_OVER) return dispatchEventWith(GSEvent::STORE_TAKEN_OVER);
  // It has asked for all of it, or has everything.
  if (_timer || (_waiting.empty() && changes().size() == 0)) return;
  if (!_failingSince) _failingSince = now;
  sendAfter(_backOff.nextBackOff());
  if (now - *_failingSince >= OUTAGE) dispatchEventWith(GSEvent::STORAGE_FAILURE);
}

// False when the server wants to have all of it.
bool RemoteStore::processUpdateResponse(const rt::Value& answer, rt::Value sent) {
  if (answer["v"].isNone()) {
    _isWholeWanted = true;
    sendAfter(_confirmationDelay);
    return false;
  }
  _logger.debug("processUpdateResponse invoked. Version: %s", answer["v"]);
  if (const rt::Value& news = answer["d"]; news.isList()) {
    const rt::Value store = DataUtils::applyDelta(whole(), news);
    if (!sent.isNone()) sent = DataUtils::applyDelta(sent, news);
    values() = packed(store);
  }
  if (!sent.isNone()) _storePersisted = sent;
  _isConfirmationDue = answer["v"] != _storeVersion;
  _storeVersion = answer["v"];
  // Whoever waits for a change that has gone along hears of it at the next sending.
  _isFlushDue = !_waiting.empty() || changes().size() > 0;
  _isConfirmationDue || _isFlushDue ? sendAfter(_confirmationDelay) : rest();
  return true;
}

}  // namespace gs
