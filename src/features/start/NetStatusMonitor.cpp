#include "features/start/NetStatusMonitor.h"

#include "app/NotificationType.h"

namespace match {

NetStatusMonitor::NetStatusMonitor(rt::Network& network, std::string url)
    : _network(network), _url(std::move(url)) {
  _network.on<&NetStatusMonitor::start>(rt::Network::CHANGED, *this);
  _network.on<&NetStatusMonitor::onStatus>(rt::Network::STATUS, *this);
}

void NetStatusMonitor::start() {
  if (_url.empty() || _isRunning) return;
  _isRunning = true;
  _network.probe(_url);
}

void NetStatusMonitor::onStatus(rt::Event& event) {
  if (!_isRunning) return;
  stop();
  dispatchEventWith(NotificationType::NETWORK_STATUS_CHANGED, false, event.data());
}

}  // namespace match
