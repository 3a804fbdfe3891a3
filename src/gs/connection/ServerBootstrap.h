#pragma once

#include <map>
#include <string>

#include "gs/connection/Connection.h"
#include "gs/connection/ExponentialBackOff.h"
#include "gs/core/Logger.h"
#include "gs/di/Bootstrap.h"

namespace gs {

// For platforms where the player's things lie on the server: one request fetches what all services need. A
// server that can't be reached is asked a few times more.
class ServerBootstrap : public Bootstrap {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  ServerBootstrap(rt::Ref<Connection> connection, rt::Ref<SystemServices> system);
  void bootstrap(Injector& injector) override;

 private:
  static constexpr int MOST_TRIES = 4;

  void post();
  void onOutcome(const rt::Value& outcome);
  void report(const rt::Value& outcome, const rt::Value& error) const;
  bool handOut(const rt::Value& answer) const;

  rt::Ref<Connection> _connection;
  rt::Ref<SystemServices> _system;
  ExponentialBackOff _backOff;
  std::map<std::string, Bootstrappable*> _participants;
  rt::Value _request = rt::Value::object();
  int _tries = 0;
  Logger _logger{"com.orvo.gs.bootstrap.ServerBootstrap"};
};

}  // namespace gs
