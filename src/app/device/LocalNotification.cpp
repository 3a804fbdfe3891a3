/*
 * Holds a reminder's texts, delay and payload, writes them into a record and checks them against
 * limits. The payload becomes JSON on construction, so the record and the length check both use
 * that text. `obj` checks nothing itself, so a caller who wants the limits kept has to look at
 * `validate` first.
 */
#include "app/device/LocalNotification.h"

#include <algorithm>

#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "runtime/core/Utf8.h"

namespace match {
namespace {

// In 16-bit units, as the network counts.
size_t lengthOf(const rt::Value& text) {
  // A letter above 0xFFFF takes two units in UTF-16, so "ab" and one emoji from that range count
  // as 4.
  const std::u32string letters = rt::fromUtf8(text.text());
  return letters.size() +
         static_cast<size_t>(std::ranges::count_if(letters, [](char32_t letter) { return letter > 0xFFFF; }));
}

}  // namespace

LocalNotification::LocalNotification(rt::Value title, rt::Value body, rt::Value mediaUri,
                                     uint32_t timeInterval, const rt::Value& payload)
    : title(std::move(title)),
      body(std::move(body)),
      mediaUri(std::move(mediaUri)),
      timeInterval(timeInterval),
      payload(payload.isNone() ? rt::Value() : rt::Value(rt::writeJson(payload))) {}

rt::Value LocalNotification::obj() const {
  rt::Value record = rt::Value::object(
      {{"title", title}, {"body", body}, {"mediaUri", mediaUri}, {"timeInterval", timeInterval}});
  record.set("payload", payload);
  return record;
}

rt::Value LocalNotification::validate() const {
  rt::Value errors = rt::Value::list();
  const auto checkLength = [&](const char* name, const rt::Value& text, size_t least, size_t most) {
    const size_t length = lengthOf(text);
    // An absent text passes here, because the checks below report what is missing where it is
    // required.
    if (text.isNone() || (length >= least && length <= most)) return;
    errors.push(
        rt::join("Invalid ", name, " length. Current: ", length, ". Valid: [", least, ", ", most, "]"));
  };
  if (!title) errors.push("Missing title");
  checkLength("title", title, 1, 30);
  if (!body) errors.push("Missing body");
  checkLength("body", body, 10, 180);
  if (!mediaUri) errors.push("Missing mediaUri");
  // Both ends count as valid: 1 second and 864000 seconds pass, 0 and 864001 don't.
  if (timeInterval == 0 || timeInterval > MAX_SECONDS_ALLOWED)
    errors.push(rt::join("Wrong timeInterval value: ", timeInterval));
  // The payload may be absent, so there is no check for a missing one. Its limit applies to the
  // JSON text, quotes and braces included.
  checkLength("payload", payload, 0, 1000);
  return errors.size() ? rt::Value::object({{"errors", errors}}) : rt::Value::object();
}

}  // namespace match
