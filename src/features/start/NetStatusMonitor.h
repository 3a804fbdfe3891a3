#pragma once

#include "runtime/core/Timers.h"
#include "runtime/system/Network.h"

namespace match {

// Finds out whether the game is online: when it is started, after each change of the device's network, and as
// long as it isn't, since a server may only have been slow. Each time it sends "networkStatusChanged" with
// true or false.
class NetStatusMonitor : public rt::EventDispatcher {
 public:
  // Without an address nobody is asked, and nothing is told.
  NetStatusMonitor(rt::Network& network, rt::Timers& timers, std::string url);

  void start();
  // Whatever is still on its way isn't told.
  void stop();

 private:
  // In seconds, after a "no".
  static constexpr double ASKS_AGAIN = 20;

  void onStatus(rt::Event& event);

  rt::Network& _network;
  rt::Timers& _timers;
  std::string _url;
  rt::Timers::Id _next = 0;
  bool _isRunning = false;
};

}  // namespace match
