#pragma once

#include <stdexcept>
#include <string>
#include <string_view>

#include "gs/core/Format.h"
#include "runtime/core/Value.h"

namespace gs {

// What the library raises; the message is a format of `vsprintf` with its values.
class APIError : public std::runtime_error {
 public:
  static constexpr int ID = 2000;

  template <class... Arguments>
  explicit APIError(std::string_view format, const Arguments&... arguments)
      : std::runtime_error(sprintf(format, arguments...)) {}

  // A server's own number for what went wrong; absent until a service sets it.
  rt::Value code;
};

// An error as it travels in logs: "t" the type, "m" the message, "id" its number and, where a trace is at
// hand, "s" the frames of the stack.
class ErrorUtils {
 public:
  ErrorUtils() = delete;
  static rt::Value errorAsData(const std::exception& error, std::string_view trace = {});
  // Frames as "c" class, "m" method, "f" file, "l" line; null for a text without frames.
  static rt::Value stackTraceAsData(std::string_view trace);
  // "match.store.StoreError"
  static std::string typeName(const std::exception& error);
  static int errorId(const std::exception& error);
};

}  // namespace gs
