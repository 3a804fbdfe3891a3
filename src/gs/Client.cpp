/*
 * Gives the game one object to talk to and listen to. The constructor listens to the state, the
 * configuration, the store and the backend and sends their events on as the client's own. Calls go
 * the other way: synchronous and social operations to the `StateManager`, the others to services
 * that are looked up in the injector at each call. The injector is held weakly because it owns the
 * client, so such a call throws an `APIError` once the injector has gone.
 */
#include "gs/Client.h"

#include "gs/backend/Backend.h"
#include "gs/core/GSEvent.h"
#include "gs/di/Service.h"
#include "gs/persist/Store.h"
#include "gs/services/ClientInformation.h"
#include "gs/services/MetricsService.h"
#include "gs/system/SystemServices.h"

namespace gs {

const rt::Class& Client::type() {
  // The types after `Client` stand in the order of the constructor's parameters; keep the two
  // lists in step.
  static const rt::Class& type =
      gs::service<Client, StateManager, Configuration, Store, Backend, Injector>("com.orvo.gs.ConcreteAPI");
  return type;
}
RT_CLASS(Client)

Client::Client(rt::Ref<StateManager> state, rt::Ref<Configuration> configuration, rt::Ref<Store> store,
               rt::Ref<Backend> backend, rt::Ref<Injector> injector)
    : _state(std::move(state)), _configuration(std::move(configuration)), _injector(injector) {
  // Sent on without data: listeners read the new settings from `config()`.
  _configuration->on(Configuration::CHANGE, *this,
                     [this](rt::Event&) { dispatchEventWith(GSEvent::CONFIG_CHANGE); });
  for (const GSStateEvent::Name each :
       {GSStateEvent::CHANGE, GSStateEvent::SYNCED, GSStateEvent::RECOVERED}) {
    _state->on(each, *this, [this](rt::Event& event) {
      // Made anew with the same type and data, because listeners of these three expect a
      // `GSStateEvent`. `forward` would give them a plain event.
      GSStateEvent own(event.type(), event.data());
      dispatchEvent(own);
    });
  }
  forward(*_state, {GSEvent::SOCIAL_CONNECT, GSEvent::SOCIAL_DISCONNECT});
  // The store and the backend are needed only for their events, so unlike the state and the
  // configuration they aren't kept as members.
  forward(*store, {GSEvent::STORAGE_LOW, GSEvent::STORAGE_FAILURE, GSEvent::STORAGE_AVAILABLE,
                   GSEvent::STORE_REACTIVATED, GSEvent::STORE_TAKEN_OVER});
  forward(*backend, {Backend::CONNECTION_STATUS_CHANGED});
}

// Sends the named events of a source on under the same name and with the same data. An event that
// isn't named in the constructor doesn't reach the game through the client, so a new one has to be
// added there.
void Client::forward(rt::EventDispatcher& source, std::initializer_list<std::string_view> events) {
  for (const std::string_view each : events) {
    source.on(each, *this,
              [this](rt::Event& event) { dispatchEventWith(event.type(), false, event.data()); });
  }
}

void Client::syncOp(std::string_view name, const rt::Value& params) {
  // Logged first, so the name is on record even when the operation raises its error.
  _logger.debug("syncOp(%s)", name);
  _state->syncOp(name, params);
}

void Client::socialConnect(std::string_view network, std::string_view networkId, Done callback) {
  // The flag is switched off in the same step that asks for it, so one wish for a reset serves one
  // connect and not those after it.
  const bool resets = static_cast<bool>(Current::debug().setDebug(DebugFlags::RESET_SOCIAL_STATE, false));
  rt::Value params = rt::Value::object({{"n", network}, {"i", networkId}});
  // Left out altogether when there is no reset. For network "fb" and id "7" the parameters are
  // {"n": "fb", "i": "7"}, and a reset adds "r": true.
  if (resets) params.set("r", true);
  _logger.debug("socialConnect(%s, %s), reset=%s", network, networkId, resets);
  _state->asyncOp("_sc", params, std::move(callback));
}

void Client::socialSync(Done callback) {
  _logger.debug("socialSync()");
  _state->asyncOp("_ss", nullptr, std::move(callback));
}

void Client::socialDisconnect(Done callback) {
  _logger.debug("SocialDisconnect()");
  _state->asyncOp("_sd", nullptr, std::move(callback));
}

// Goes to the `AsyncOpManager`, where the social calls above use the state's own `asyncOp`, and
// gives the caller a handler for the operation.
rt::Ref<AsyncOpHandler> Client::asyncOp(std::string_view name, const rt::Value& params,
                                        AsyncOpManager::Callback callback) {
  _logger.debug("asyncOp(%s)", name);
  return service<AsyncOpManager>()->asyncOp(name, params, std::move(callback));
}

void Client::setIdentifier(std::string_view name, const rt::Value& value) {
  service<ClientInformation>()->setIdentifier(name, value);
}

rt::Value Client::getIdentifier(std::string_view name) const {
  return service<ClientInformation>()->getIdentifier(name);
}

Client::Text Client::clientId() const {
  // An id that is missing or isn't a text gives an empty `Text`, so callers can ask before the
  // server has answered.
  const rt::Value id = service<ServerInformation>()->getMap()["clientId"];
  return id.isText() ? Text(id.text()) : Text();
}

rt::Value Client::cohort() const {
  return service<ServerInformation>()->cohort();
}

// Hands back the result of `setDebug`, which `socialConnect` reads to learn whether a reset was
// wanted.
rt::Value Client::debug(std::string_view flag, const rt::Value& value) {
  return Current::debug().setDebug(flag, value);
}

void Client::gauge(std::string_view name, const rt::Value& value) {
  service<MetricsService>()->gauge(name, value);
}

void Client::counter(std::string_view name, double increment) {
  service<MetricsService>()->counter(name, increment);
}

void Client::startBenchmark(std::string_view name) {
  service<MetricsService>()->startBenchmark(name);
}

// Takes the same name that was given to `startBenchmark`.
int32_t Client::endBenchmark(std::string_view name) {
  return service<MetricsService>()->endBenchmark(name);
}

// Registered with `SystemServices`, where `fireGameEvent` sends too. These events aren't among
// those sent on by the client, so listening on the client itself wouldn't hear them.
void Client::registerGameEvent(std::string_view eventId, rt::Object& owner,
                               rt::EventDispatcher::Call callback) {
  service<SystemServices>()->on(eventId, owner, std::move(callback));
}

void Client::fireGameEvent(std::string_view eventId) {
  service<SystemServices>()->notifyEvent(eventId);
}

void Client::setGameLocale(const std::string& locale) {
  service<SystemServices>()->setGameLocale(locale);
}

}  // namespace gs
