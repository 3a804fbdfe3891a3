/*
 * Passes calls to the "com.orvo.ratings" extension through one shared object, made when it is
 * first needed, and turns the extension's status codes into events for listeners.
 */
#include "app/device/Ratings.h"

namespace match {

Ratings& Ratings::current() {
  if (!_current) _current = rt::make<Ratings>();
  return *_current;
}

void Ratings::onCreated() {
  _store = rt::make<NativeExtension>(*this, "com.orvo.ratings", "Ratings");
}

rt::Value Ratings::call(std::string_view function, const rt::Value::List& arguments) {
  return current()._store->call(function, arguments);
}

rt::Value Ratings::customRateText() {
  const rt::Value text = call("getCustomRateText");
  // Whatever is no text counts as none, so callers meet only text or null.
  return text.isText() ? text : nullptr;
}

void Ratings::onStatus(std::string_view level, std::string_view code) {
  if (level != "RATE_STATUS") return;
  constexpr std::pair<std::string_view, std::string_view> ANSWERS[] = {
      {"kEventDidDeclineToRate", RateStatusEvent::CLICK_DECLINE},
      {"kEventDidOptToRate", RateStatusEvent::CLICK_RATE},
      {"kEventDidOptToRemindLater", RateStatusEvent::CLICK_LATER}};
  // A code that isn't in the table passes without an event; "kEventDidOptToRate" gives CLICK_RATE.
  for (const auto& [answer, event] : ANSWERS)
    if (answer == code) _events->dispatchEventWith(event);
}

}  // namespace match
