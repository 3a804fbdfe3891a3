/*
 * Adds to a plain extension the handling of answers that come as records, turning an error record
 * into a NativeError and unwrapping a result. Log lines are sent out as events on the library they
 * came to. Uncaught errors and remapped resources go to one dispatcher that all libraries share,
 * so a listener there hears of every extension. Methods and statuses not known here fall through
 * to NativeExtension and from there to the owner.
 */
#include "app/device/NativeLibrary.h"

#include "app/Logging.h"

namespace match {
namespace {

// A cause is either plain text or a record with a message.
std::string causeText(const rt::Value& cause) {
  return cause.isText() ? cause.text() : cause["message"].text();
}

std::string messageOf(const rt::Value& data, std::string_view source) {
  // Goes from the outside in and skips what is missing: source "Ads", message "failed", error
  // "timeout" and cause "no route" give "Ads - failed - timeout - no route".
  std::string message =
      source.empty() ? data["message"].text() : rt::join(source, " - ", data["message"].text());
  const rt::Value& details = data["error"];
  if (details["message"]) message += " - " + details["message"].text();
  if (details["cause"]) message += " - " + causeText(details["cause"]);
  return message;
}

std::string framesOf(const rt::Value& details) {
  std::string text;
  for (const rt::Value& frame : details["stacktrace"].items())
    text += (text.empty() ? "" : "\n") + rt::toText(frame);
  return text;
}

std::string traceOf(const rt::Value& details) {
  const rt::Value& cause = details["cause"];
  // The error's own frames come first, then the words of its cause, then the frames of the cause,
  // each on a line of its own.
  return cause ? framesOf(details) + "\n" + causeText(cause) + "\n" + framesOf(cause) : framesOf(details);
}

std::optional<ANEInfo> readInfo(const std::string& id) {
  const rt::System* system = NativePlatform::current.system;
  const std::string file = "extensions/" + id + "/extension.xml";
  const auto description =
      system && system->content.exists(file) ? system->content.readXml(file) : std::nullopt;
  const rt::XmlElement* version = description ? description->child("versionNumber") : nullptr;
  // The version is required and the description isn't: without the latter the text is empty,
  // without the former there is no info.
  if (!version) {
    Logging::trace("nothing is known of the extension ", id);
    return {};
  }
  const rt::XmlElement* text = description->child("description");
  return ANEInfo{id, version->text, text ? text->text : ""};
}

}  // namespace

NativeError::NativeError(const rt::Value& data, std::string_view source)
    : std::runtime_error(messageOf(data, source)), nativeData(data), _stackTrace(traceOf(data["error"])) {}

ANELogEvent::ANELogEvent(const rt::Value& record)
    : Event(LOGGING),
      severity(record["severity"].integer()),
      message(record["message"].text()),
      error(record["error"] ? std::optional<NativeError>(record) : std::nullopt),
      log(record) {}

rt::EventDispatcher& NativeLibrary::all() {
  // Made at the first use and kept for the rest of the program, independent of the life of a
  // single library.
  static const rt::Ref<rt::EventDispatcher> dispatcher = rt::make<rt::EventDispatcher>();
  return *dispatcher;
}

rt::Value NativeLibrary::call(std::string_view function, const rt::Value::List& arguments) {
  const rt::Value record = NativeExtension::call(function, arguments);
  // The kind is checked first, so a record whose status is missing or isn't a number isn't taken
  // for an error.
  if (record["status"].isNumber() && record["status"].integer() == ERROR) throw NativeError(record["error"]);
  return record["result"] ? record["result"] : rt::Value(nullptr);
}

const ANEInfo* NativeLibrary::getANEInfo() {
  // Read once and kept when it succeeds; after a failure the next call tries again. The pointer
  // returned leads into this object and is valid only as long as it is.
  if (!_info) _info = readInfo(_id);
  return _info ? &*_info : nullptr;
}

void NativeLibrary::onStatus(std::string_view level, std::string_view code) {
  if (level != ResourcesRemappedEvent::TYPE) return NativeExtension::onStatus(level, code);
  all().dispatchEventWith(ResourcesRemappedEvent::TYPE);
}

rt::Value NativeLibrary::onCall(std::string_view method, const rt::Value::List& arguments) {
  const rt::Value first = arguments.empty() ? rt::Value() : arguments.front();
  if (method == "appMethodHandler") {
    // Unwraps a call within a call: "appMethodHandler" with "onLogReceived" and a list does the
    // same as "onLogReceived" with that list as its arguments. Without a second argument the inner
    // list is empty.
    return onCall(first.text(), arguments.size() > 1 ? arguments[1].items() : rt::Value::List());
  }
  if (method == "onLogReceived") {
    ANELogEvent event(first);
    dispatchEvent(event);
    return {};
  }
  if (method == "reportUncaughtException") {
    reportUncaughtException(first);
    return {};
  }
  return NativeExtension::onCall(method, arguments);
}

// Later, so that the native side's call has returned by then. Where nobody listens it is raised there.
void NativeLibrary::reportUncaughtException(const rt::Value& record) {
  // Without timers the report ends here. Otherwise the record is captured by value, because the
  // reference is only good during this call.
  if (!NativePlatform::current.timers) return;
  NativePlatform::current.timers->after(0.001, all(), [record] {
    const NativeError error(record["log"], record["source"].text());
    if (!all().hasEventListener(ANEUncaughtErrorEvent::UNCAUGHT_ERROR)) throw error;
    // The event holds only a reference to `error`, which ends with this function, so a listener
    // that needs it longer has to copy it.
    ANEUncaughtErrorEvent event(error);
    all().dispatchEvent(event);
  });
}

}  // namespace match
