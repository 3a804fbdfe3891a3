#include "gs/connection/DefaultWatchDog.h"

#include "gs/di/Service.h"

namespace gs {

const rt::Class& DefaultWatchDog::type() {
  static const rt::Class& type = service<DefaultWatchDog, Environment, Connection, SystemServices>(
      "com.orvo.gs.watchdog.DefaultWatchDog");
  return type;
}
RT_CLASS(DefaultWatchDog)

DefaultWatchDog::DefaultWatchDog(rt::Ref<Environment> environment, rt::Ref<Connection> connection,
                                 rt::Ref<SystemServices> system)
    : _connection(std::move(connection)), _system(std::move(system)) {
  const rt::Value& settings = environment->startupInfo()["watchdog"];
  _enabled = static_cast<bool>(settings["enabled"]);
  _once = settings["once"].boolean(true);
  _timeout = settings["timeout"] ? settings["timeout"].number() : 5000;
  if (_enabled) arm();
}

void DefaultWatchDog::arm() {
  _countdown = _system->setTimeout(*this, _timeout, [this] {
    _logger.warn("WatchDog fired, sending GS server signal");
    _connection->post("nop", rt::Value::object(), {});
  });
}

void DefaultWatchDog::kick() {
  _system->clearTimeout(std::exchange(_countdown, 0));
  if (_enabled && !_once) arm();
}

}  // namespace gs
