/*
 * Carries the game's orders to the one Facebook object, native or emulated, that is picked at the
 * first use. Arguments are checked before current() is touched, so a wrong one throws without even
 * making the object. Functions of the kit then go through call() and logins through login(), and
 * the outcome of a login comes back as a SessionEvent by way of tellSession().
 */
#include "app/device/Facebook.h"

#include "app/Logging.h"
#include "app/StringUtil.h"
#include "app/device/EmulatedFacebook.h"
#include "app/device/NativeFacebook.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

using rt::Value;

Value listOf(const Facebook::Texts& texts) {
  return Value::List(texts.begin(), texts.end());
}

// Tries the kit first. If making it throws a std::exception, the reason is logged and the emulated
// one is taken instead. current() keeps the choice until end().
rt::Ref<Facebook> choose() {
  try {
    return rt::make<NativeFacebook>();
  } catch (const std::exception& error) {
    Logging::trace(error.what());
    return rt::make<EmulatedFacebook>();
  }
}

}  // namespace

Facebook& Facebook::current() {
  if (!_current) _current = choose();
  return *_current;
}

Facebook::Texts Facebook::texts(std::string_view function) {
  Texts all;
  for (const Value& each : current().call(function).items()) all.push_back(each.text());
  return all;
}

void Facebook::tellSession(std::string_view type, Value response) {
  SessionEvent event(type, std::move(response));
  dispatchEvent(event);
}

// The callback must not be empty: it's called without a check, and an empty std::function throws
// std::bad_function_call.
void Facebook::refreshCurrentAccessToken(std::function<void()> callback) {
  current().call("refreshCurrentAccessToken",
                 {nativeCallback([callback = std::move(callback)](const Value&) { callback(); })});
}

void Facebook::loginWithReadPermissions(const Texts& permissions) {
  current().login("loginWithReadPermissions", {listOf(permissions)});
}

void Facebook::loginWithPublishPermissions(const Texts& permissions, int defaultAudience) {
  if (permissions.empty())
    throw std::invalid_argument("\"loginWithPublishPermissions\" must receive at least one permission");
  current().login("loginWithPublishPermissions", {listOf(permissions), defaultAudience});
}

void Facebook::limitedLoginWithPermissions(std::string_view nonce, const Texts& permissions) {
  if (nonce.empty())
    throw std::invalid_argument("\"limitedLoginWithPermissions\" requires a valid nonce value");
  current().login("limitedLoginWithPermissions", {listOf(permissions), nonce});
}

// Sorts the details by their kind, not their place. For example, "/me" with a record and "post"
// sends the path "me", that record and the method "POST"; "/me" alone sends "me", an empty record,
// "GET" and an absent callback.
void Facebook::api(std::string_view path, std::initializer_list<Value> details) {
  if (path.empty()) throw std::invalid_argument("\"path\" is a requierd parameter");
  Value method, callback, params;
  for (const Value& each : details) {
    if (!each) break;
    Value* place = each.isText()       ? &method
                   : each.isFunction() ? &callback
                   : each.isObject()   ? &params
                                       : nullptr;
    // Besides values of an unknown kind this refuses a second one of the same kind: of "GET" and
    // "POST" together, the latter throws because the method is already taken.
    if (!place || !place->isAbsent())
      throw std::invalid_argument("Invalid argument passed to Facebook.api(): " + rt::toText(each));
    *place = each;
  }
  if (path.starts_with('/')) path.remove_prefix(1);
  current().call("graph", {path, params.isAbsent() ? Value::object() : params,
                           StringUtil::toUpperCase(method.text("GET")), callback});
}

void Facebook::ui(const Value& params, DialogAnswer callback) {
  if (params.isNone()) throw std::invalid_argument("\"params\" must not be null");
  const Value& method = params["method"];
  if (!method) throw std::invalid_argument("\"method\" is a required parameter");
  if (method == "share_open_graph")
    throw std::invalid_argument("share_open_graph method is no longer supported");
  current().call("showDialog", {method, params,
                                Value::Function([callback = std::move(callback)](const Value::List& answer) {
                                  // The callback may be empty. The first item of the answer is the
                                  // status; with no second item the result is an empty value.
                                  if (callback)
                                    callback(answer.at(0).integer(), answer.size() > 1 ? answer[1] : Value());
                                  return Value();
                                })});
}

}  // namespace match
