#pragma once

#include "runtime/system/Network.h"

namespace match {

// Finds out whether the game is online: once when it is started, and after each change of the device's
// network. Each time it sends "networkStatusChanged" with true or false.
class NetStatusMonitor : public rt::EventDispatcher {
 public:
  // Without an address nobody is asked, and nothing is told.
  NetStatusMonitor(rt::Network& network, std::string url);

  void start();
  // Whatever is still on its way isn't told.
  void stop() { _isRunning = false; }

 private:
  void onStatus(rt::Event& event);

  rt::Network& _network;
  std::string _url;
  bool _isRunning = false;
};

}  // namespace match
