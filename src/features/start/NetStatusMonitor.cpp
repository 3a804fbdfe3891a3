/*
 * Probes one address, passes each awaited answer on to its listeners, and probes again by timer
 * after a "no".
 */
#include "features/start/NetStatusMonitor.h"

#include "app/NotificationType.h"

namespace match {

NetStatusMonitor::NetStatusMonitor(rt::Network& network, rt::Timers& timers, std::string url)
    : _network(network), _timers(timers), _url(std::move(url)) {
  _network.on<&NetStatusMonitor::start>(rt::Network::CHANGED, *this);
  _network.on<&NetStatusMonitor::onStatus>(rt::Network::STATUS, *this);
}

void NetStatusMonitor::start() {
  if (_url.empty() || _isRunning) return;
  // Cancels a waiting retry, so a network change during the wait doesn't lead to two.
  stop();
  _isRunning = true;
  _network.probe(_url);
}

void NetStatusMonitor::stop() {
  _isRunning = false;
  _timers.cancel(std::exchange(_next, 0));
}

void NetStatusMonitor::onStatus(rt::Event& event) {
  if (!_isRunning) return;
  // Comes before the timer is set, since start() does nothing while _isRunning holds.
  stop();
  if (!event.data().boolean()) _next = _timers.after(ASKS_AGAIN, *this, [this] { start(); });
  dispatchEventWith(NotificationType::NETWORK_STATUS_CHANGED, false, event.data());
}

}  // namespace match
