/*
 * Carries one script line from its arguments to its outcome, and declares the table rows that act
 * on it. A row found by findCall gets the Call, reads arguments by position and answers with done,
 * fail or outcome. An answer that comes later arrives through the callbacks of success and
 * failure.
 */
#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "gs/GS.h"
#include "gs/core/APIError.h"

namespace client {

class Script;

// One line of a script, until it has been answered.
class Call : public rt::Object {
 public:
  Call(Script& script, rt::Value arguments) : script(script), _arguments(std::move(arguments)) {}

  // ## What the line says
  std::string text(size_t index) const;
  double number(size_t index, double otherwise = 0) const { return _arguments[index].number(otherwise); }
  int integer(size_t index) const { return _arguments[index].integer(); }
  const rt::Value& value(size_t index) const { return _arguments[index]; }
  rt::Value object(size_t index) const {
    // A missing or wrong argument becomes an empty object, so rows can pass it on without a check.
    return _arguments[index].isObject() ? _arguments[index] : rt::Value::object();
  }
  rt::Value list(size_t index) const {
    return _arguments[index].isList() ? _arguments[index] : rt::Value::list();
  }
  std::vector<std::string> texts(size_t index) const;

  // ## What came of it; the first outcome counts
  void done(const rt::Value& result = nullptr);
  void fail(const std::string& reason);
  void outcome(bool isDone, const rt::Value& result = nullptr) { isDone ? done(result) : fail("refused"); }
  // For calls that answer later.
  std::function<void(const rt::Value&)> success() {
    // The Ref keeps the call alive for as long as the library holds the callback, even after the
    // row has returned.
    return [self = rt::Ref<Call>(this)](const rt::Value& result) { self->done(result); };
  }
  std::function<void(const gs::APIError&)> failure() {
    return [self = rt::Ref<Call>(this)](const gs::APIError& error) { self->fail(error.what()); };
  }

  template <class T>
  static T& get() {
    return *gs::GS::api().service<T>();
  }

  bool isAnswered() const { return _isAnswered; }
  bool hasFailed() const { return _hasFailed; }
  const rt::Value& result() const { return _result; }

  // Only referred to, so the script has to outlive its calls, including those that a callback
  // still holds.
  Script& script;

 private:
  const rt::Value _arguments;
  rt::Value _result;
  bool _isAnswered = false, _hasFailed = false;
};

// What scripts can do: a row of `Calls.cpp`.
struct Row {
  std::string_view name;
  void (*run)(Call& call);
};
const Row* findCall(std::string_view name);

}  // namespace client
