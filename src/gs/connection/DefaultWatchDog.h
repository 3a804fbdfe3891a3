#pragma once

#include "gs/connection/Connection.h"
#include "gs/connection/WatchDog.h"
#include "gs/core/Logger.h"
#include "gs/system/Environment.h"
#include "gs/system/SystemServices.h"

namespace gs {

// The descriptor's "watchdog" has "enabled", "timeout" in milliseconds, and "once": the first kick ends it.
class DefaultWatchDog : public WatchDog {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  DefaultWatchDog(rt::Ref<Environment> environment, rt::Ref<Connection> connection,
                  rt::Ref<SystemServices> system);
  void kick() override;

 private:
  void arm();

  rt::Ref<Connection> _connection;
  rt::Ref<SystemServices> _system;
  bool _enabled;
  bool _once;
  double _timeout;
  SystemServices::TimerId _countdown = 0;
  Logger _logger{"com.orvo.gs.watchdog.DefaultWatchDog"};
};

}  // namespace gs
