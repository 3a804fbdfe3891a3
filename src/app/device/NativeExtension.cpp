/*
 * Connects a wrapper to the context of its native module and carries calls both ways. Calls out go
 * through `call`; statuses and calls from the native side arrive at `onStatus` and `onCall`.
 * Tickets, releases and four helper methods are dealt with here, and the rest goes to the owner.
 * Values that the native side wants to keep stay in `_pool` under a number until it releases them
 * or this object is disposed of.
 */
#include "app/device/NativeExtension.h"

#include "runtime/core/Class.h"
#include "runtime/core/Json.h"

namespace match {
namespace {

// Package, "::" and class, as the native side writes names.
std::string qualifiedName(const rt::Value& value) {
  // Runtime objects are tried before the plain kinds. Only the last dot of the name is replaced,
  // so "a.b.C" becomes "a.b::C", and a name without a dot stays whole.
  if (const rt::Object* object = value.instance<rt::Object>()) {
    std::string name = object->classInfo().name();
    const size_t dot = name.rfind('.');
    return dot == std::string::npos ? name : name.replace(dot, 1, "::");
  }
  switch (value.kind()) {
    case rt::Value::Kind::boolean:
      return "Boolean";
    case rt::Value::Kind::number:
      return "Number";
    case rt::Value::Kind::text:
      return "String";
    case rt::Value::Kind::list:
      return "Array";
    case rt::Value::Kind::object:
      return "Object";
    case rt::Value::Kind::function:
      return "Function";
    default:
      return "null";
  }
}

rt::Value keysOf(const rt::Value& value) {
  rt::Value names = rt::Value::list();
  for (const auto& [name, member] : value.members()) names.push(name);
  return names;
}

}  // namespace

rt::Value nativeCallback(std::function<void(const rt::Value&)> callback) {
  // An answer without arguments reaches the callback as an absent value; of several, only the
  // first does.
  return rt::Value::Function([callback = std::move(callback)](const rt::Value::List& answer) {
    if (callback) callback(answer.empty() ? rt::Value() : answer.front());
    return rt::Value();
  });
}

rt::Value nativeMessage(const rt::Value& text) {
  rt::ParseError error;
  rt::Value value = rt::parseJson(text.text(), &error);
  if (value.isAbsent()) throw std::invalid_argument(error.at("a native message"));
  return value;
}

NativeExtension::NativeExtension(ExtensionOwner& owner, std::string_view id, std::string_view type)
    : _owner(owner), _id(id), _type(type) {}

void NativeExtension::onCreated() {
  // `_context` stays null here, which makes `contextAvailable` false and lets `call` give an
  // absent value.
  if (!NativePlatform::current.system) return;
  _context = NativePlatform::current.system->modules.create(_id, _id + '.' + _type);
  if (!_context->isAvailable()) return;
  // The listener and the receiver are set before the first call, so that the native side can
  // already answer back while that call runs.
  _context->on<&NativeExtension::onStatusEvent>(rt::NativeContext::STATUS, *this);
  _context->setReceiver([this](std::string_view method, const rt::Value::List& arguments) {
    return onCall(method, arguments);
  });
  try {
    _context->call("setAppObject", {rt::Value(this)});
  } catch (const std::invalid_argument&) {
    // An extension that refuses `setAppObject` with this exception is treated from here on as if
    // it weren't there.
    _context = nullptr;
  }
}

void NativeExtension::onDispose() {
  if (_context) _context->dispose();
  _pool.clear();
  rt::EventDispatcher::onDispose();
}

rt::Value NativeExtension::call(std::string_view function, const rt::Value::List& arguments) {
  return _context ? _context->call(function, arguments) : rt::Value();
}

void NativeExtension::onStatusEvent(rt::Event& event) {
  onStatus(event.data()["level"].text(), event.data()["code"].text());
}

void NativeExtension::onStatus(std::string_view level, std::string_view code) {
  if (level == "TICKET") {
    // The ticket goes straight back as the argument of a call. `call` is virtual, so in a
    // NativeLibrary an error record in reply is raised as a NativeError.
    call("claimTicket", {code});
  } else if (level == "RELEASE") {
    // The code is a number that `__retainObject` gave out. Text without a leading number becomes
    // 0, which releases nothing, since numbers start at 1.
    _pool.erase(rt::toInt(rt::leadingNumber(code).value_or(0)));
  } else {
    _owner.onStatus(level, code);
  }
}

bool NativeExtension::answer(std::string_view method, const rt::Value::List& arguments, rt::Value& result) {
  const rt::Value first = arguments.empty() ? rt::Value() : arguments.front();
  if (method == "__retainObject") {
    // Raised before use, so the first value kept gets 1. The same value kept twice gets two
    // numbers, and each needs its own release.
    _pool[++_lastId] = first;
    result = _lastId;
  } else if (method == "__getObject") {
    const auto kept = _pool.find(first.integer());
    // For an unknown number the result stays absent, but the method still counts as answered, so
    // the owner isn't asked.
    if (kept != _pool.end()) result = kept->second;
  } else if (method == "getQualifiedClassName") {
    result = qualifiedName(first);
  } else if (method == "enumerateObjectProperties") {
    result = keysOf(first);
  } else {
    return false;
  }
  return true;
}

rt::Value NativeExtension::onCall(std::string_view method, const rt::Value::List& arguments) {
  rt::Value result;
  // The owner is asked only for methods that `answer` doesn't know. An owner without an `onCall`
  // of its own throws for them.
  return answer(method, arguments, result) ? result : _owner.onCall(method, arguments);
}

}  // namespace match
