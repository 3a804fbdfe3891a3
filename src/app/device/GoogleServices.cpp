/*
 * Passes orders to Google's services through one shared object, and turns the kit's call about a
 * finished screen into an event.
 */
#include "app/device/GoogleServices.h"

namespace match {
namespace {

rt::Value callable(GoogleServices::Answer answer) {
  // An empty function becomes null, so the kit gets something to call only where the caller gave
  // it.
  return answer ? nativeCallback(std::move(answer)) : nullptr;
}

}  // namespace

GoogleServices& GoogleServices::current() {
  if (!_current) _current = rt::make<GoogleServices>();
  return *_current;
}

void GoogleServices::onCreated() {
  _services = rt::make<NativeExtension>(*this, "com.orvo.googleservices", "GoogleServices");
}

rt::Value GoogleServices::call(std::string_view function, const rt::Value::List& arguments) {
  return current()._services->call(function, arguments);
}

void GoogleServices::signIn(Answer success, Answer failure) {
  call("signIn", {callable(std::move(success)), callable(std::move(failure))});
}

rt::Value GoogleServices::onCall(std::string_view method, const rt::Value::List& arguments) {
  if (method != "onGoogleActivityFinished") return ExtensionOwner::onCall(method, arguments);
  // The first argument is itself the event's type, so listeners must be registered under the text
  // that the kit sends.
  _events->dispatchEventWith(arguments.at(0).text());
  return {};
}

}  // namespace match
