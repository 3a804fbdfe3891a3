#include "gs/connection/ServerBootstrap.h"

#include "gs/di/Service.h"
#include "gs/system/PlatformUtils.h"

namespace gs {

const rt::Class& ServerBootstrap::type() {
  static const rt::Class& type =
      service<ServerBootstrap, Connection, SystemServices>("com.orvo.gs.bootstrap.ServerBootstrap");
  return type;
}
RT_CLASS(ServerBootstrap)

ServerBootstrap::ServerBootstrap(rt::Ref<Connection> connection, rt::Ref<SystemServices> system)
    : _connection(std::move(connection)), _system(std::move(system)), _backOff(_system, 1000, 30000) {}

void ServerBootstrap::bootstrap(Injector& injector) {
  injector.iterateServices<Bootstrappable>([this](Bootstrappable& each) {
    const rt::Value part = each.bootstrapRequest();
    if (part.isNone()) return;
    _request.set(each.bootstrapKey(), part);
    _participants.emplace(each.bootstrapKey(), &each);
  });
  post();
}

void ServerBootstrap::post() {
  ++_tries;
  // The others hear their part of the answer once everybody has started.
  _connection->post(
      "sbs", _request.clone(), [this](const rt::Value& outcome) { onOutcome(outcome); }, 0, true);
}

void ServerBootstrap::onOutcome(const rt::Value& outcome) {
  if (const rt::Value& error = outcome["error"]) {
    if (PlatformUtils::isMobile()) {
      _logger.warn("Client warning: %s", error);
    } else {
      _logger.error("Client error: %s", error);
    }
    if (_tries >= MOST_TRIES) return fireCallback(false);
    _system->setTimeout(*this, _backOff.nextBackOff(), [this] { post(); });
    return;
  }
  const rt::Value& answer = outcome["params"];
  if (!answer["s"]) report(outcome, answer["error"]);
  fireCallback(answer["s"] && handOut(answer));
}

void ServerBootstrap::report(const rt::Value& outcome, const rt::Value& error) const {
  const rt::Value type = error ? error["t"] : rt::Value("unknown");
  const rt::Value message = error ? error["m"] : rt::Value("N/A");
  if (outcome["timeout"] && PlatformUtils::isMobile()) {
    _logger.warn("Bootstrapping %s warning: %s", type, message);
  } else {
    _logger.error("Bootstrapping %s error: %s", type, message);
  }
}

bool ServerBootstrap::handOut(const rt::Value& answer) const {
  try {
    for (const auto& [key, participant] : _participants) participant->bootstrap(answer[key]);
    return true;
  } catch (const std::exception& error) {
    _logger.error("Error bootstrapping", error);
    return false;
  }
}

}  // namespace gs
