#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "runtime/core/Value.h"

namespace rt {

// The web page around a game that runs in a browser. Both may call each other's functions by name.
class Page : public Object {
 public:
  using Function = std::function<Value(const Value::List& arguments)>;

  // What the page was opened with, by name.
  virtual const Value& parameters() const = 0;
  // "window.top.location.replace". Absent without an answer, and without such a function.
  virtual Value call(std::string_view function, const Value::List& arguments = {}) = 0;
  // From then on the page can call that. Only plain values go either way.
  virtual void offer(std::string name, Function function) = 0;

  // None for a game without a page.
  static inline Ref<Page> current;
};

}  // namespace rt
