#pragma once

#include "runtime/core/Object.h"
#include "runtime/core/Value.h"

namespace gs {

// The device's own answer to something that the server is usually asked.
class AsyncOp : public rt::Object {
 public:
  static constexpr const char* INTERFACE = "com.orvo.gs.AsyncOp";
  virtual rt::Value execute(const rt::Value& parameters) = 0;
};

}  // namespace gs
