/*
 * Queues the server's events by number, tells them to listeners from a timer, and reports the last
 * number told with a later request. An answer fills _queue and raises _seen; tell() empties the
 * queue and raises _acknowledged, which both oobBuildRequest() and persist() read.
 */
#include "gs/events/OOBServerEvents.h"

#include "gs/di/Service.h"

namespace gs {

const rt::Class& OOBServerEvents::type() {
  static const rt::Class& type = service<OOBServerEvents, OOBManager, MandatoryPersistence, SystemServices>(
      "com.orvo.gs.events.OOBServerEvents");
  return type;
}
RT_CLASS(OOBServerEvents)

OOBServerEvents::OOBServerEvents(rt::Ref<OOBManager> oob, rt::Ref<MandatoryPersistence> persistence,
                                 rt::Ref<SystemServices> system)
    : _system(std::move(system)) {
  persistence->registerSource(*this);
  oob->registerSource("e", *this);
}

void OOBServerEvents::onStartup() {
  _isStarted = true;
  tellSoon();
}

rt::Value OOBServerEvents::oobBuildRequest() {
  // A failed request sets _sent back to 0, so the same number goes out once more.
  if (_acknowledged <= _sent) return {};
  _sent = _acknowledged;
  return rt::Value::object({{"a", _acknowledged}});
}

void OOBServerEvents::oobProcessResponse(const rt::Value& answer) {
  for (const rt::Value& event : answer["q"].items()) {
    if (event["s"].integer() <= _seen) continue;
    _seen = event["s"].integer();
    _queue.push_back(event);
  }
  tellSoon();
}

void OOBServerEvents::tellSoon() {
  if (_isStarted && !_queue.empty()) _system->setTimeout(*this, 0, [this] { tell(); });
}

// What one listener gets wrong costs nobody the others.
void OOBServerEvents::tell() {
  // The queue is emptied before the loop, so an event that arrives while a listener runs lands in
  // the new queue and doesn't disturb the iteration.
  for (const rt::Value& event : std::exchange(_queue, {})) {
    try {
      dispatchEventWith(event["t"].text(), false, event["d"]);
    } catch (const std::exception& error) {
      _logger.error("A listener of %s", event["t"], error);
    }
    // Also reached after a listener has thrown, so that event isn't told again.
    _acknowledged = event["s"].integer();
  }
}

void OOBServerEvents::recover(std::string_view, uint32_t, const rt::Value& blob) {
  _acknowledged = _seen = blob["ack"].integer();
}

rt::Value OOBServerEvents::persist(std::string_view) {
  return rt::Value::object({{"ack", _acknowledged}});
}

}  // namespace gs
