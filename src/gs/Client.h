#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "gs/connection/WatchDog.h"
#include "gs/core/APIError.h"
#include "gs/core/Logger.h"
#include "gs/di/Injector.h"
#include "gs/ops/StateManager.h"
#include "gs/persist/Persistence.h"
#include "gs/services/AsyncOpManager.h"
#include "gs/services/Configuration.h"
#include "gs/services/ServerTime.h"

namespace gs {

class Backend;
class Store;

// The library as the game sees it. It has no ways of its own: it passes calls on to the instance's services,
// and their events on to the game, so that the game listens here alone:
//
//   GSEvent::CONFIG_CHANGE, SOCIAL_CONNECT, SOCIAL_DISCONNECT, STORAGE_LOW, STORAGE_FAILURE,
//   STORAGE_AVAILABLE, STORE_REACTIVATED, STORE_TAKEN_OVER
//   GSStateEvent::CHANGE, SYNCED, RECOVERED, as a GSStateEvent
//   Backend::CONNECTION_STATUS_CHANGED, with "connectionAvailable"
class Client : public rt::EventDispatcher {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.Client";
  using Text = StateManager::Text;
  using Done = StateManager::Done;

  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  Client(rt::Ref<StateManager> state, rt::Ref<Configuration> configuration, rt::Ref<Store> store,
         rt::Ref<Backend> backend, rt::Ref<Injector> injector);

  // What the player has achieved, as the operations keep it: "user" and "gsUser". To be read only; `syncOp`
  // changes it.
  const rt::Value& state() const { return _state->userState(); }
  // Runs a named operation at once, and raises its error.
  void syncOp(std::string_view name, const rt::Value& params = nullptr);
  void update() { _state->update(); }
  // The callbacks of these hear once, on a later turn.
  void socialConnect(std::string_view network, std::string_view networkId, Done callback = {});
  void socialSync(Done callback = {});
  void socialDisconnect(Done callback = {});
  bool isSocialConnected() const { return _state->isSocialConnected(); }
  Text socialNetwork() const { return _state->socialNetwork(); }
  Text socialNetworkId() const { return _state->socialNetworkId(); }
  Text socialId() const { return _state->socialId(); }
  void setSocialId(const Text& socialId) { _state->setSocialId(socialId); }

  // The settings that the server has for the game.
  const rt::Value& config() const { return _configuration->data(); }
  const rt::Value& configLabels() const { return _configuration->labels(); }
  rt::Ref<AsyncOpHandler> asyncOp(std::string_view name, const rt::Value& params = nullptr,
                                  AsyncOpManager::Callback callback = {});

  // What the server is told of this client, by name.
  void setIdentifier(std::string_view name, const rt::Value& value);
  rt::Value getIdentifier(std::string_view name) const;
  // What the server calls this client; none until it has said so.
  Text clientId() const;
  rt::Value cohort() const;

  rt::Value debug(std::string_view flag, const rt::Value& value = true);
  void gauge(std::string_view name, const rt::Value& value);
  void counter(std::string_view name, double increment);
  void startBenchmark(std::string_view name);
  int32_t endBenchmark(std::string_view name);

  // The game's own events, which services listen to; they are sent once the library has started.
  void registerGameEvent(std::string_view eventId, rt::Object& owner, rt::EventDispatcher::Call callback);
  void fireGameEvent(std::string_view eventId);
  void setGameLocale(const std::string& locale);

  // Keeps the game's objects.
  MandatoryPersistence& persistence() const { return *service<MandatoryPersistence>(); }
  ServerTime& serverTime() const { return *service<ServerTime>(); }
  WatchDog& watchdog() const { return *service<WatchDog>(); }
  // Any other service by its interface; an APIError when there is none.
  template <class T>
  rt::Ref<T> service() const {
    if (!_injector) throw APIError("The library has ended");
    return _injector->getService<T>();
  }

 private:
  void forward(rt::EventDispatcher& source, std::initializer_list<std::string_view> events);

  rt::Ref<StateManager> _state;
  rt::Ref<Configuration> _configuration;
  // It owns this client.
  rt::Weak<Injector> _injector;
  Logger _logger{"com.orvo.gs.ConcreteAPI"};
};

}  // namespace gs
