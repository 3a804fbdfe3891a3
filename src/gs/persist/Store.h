#pragma once

#include <functional>
#include <string_view>

#include "runtime/core/EventDispatcher.h"
#include "runtime/core/Value.h"

namespace gs {

// Plain data by key, and when it reaches its medium. It sends "gsStorageInitialized" once its data are there,
// and "gsStorageFailure" when a write fails.
class Store : public rt::EventDispatcher {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.store.Store";
  using Done = std::function<void(bool written)>;

  virtual bool initialized() const = 0;
  virtual bool hasValue(std::string_view key) = 0;
  // A value of the caller's own; null when there is none.
  virtual rt::Value getValue(std::string_view key) = 0;
  // Keeps the value as it is now.
  virtual void setValue(std::string_view key, const rt::Value& value, Done callback = {}) = 0;
  virtual void delValue(std::string_view key, Done callback = {}) = 0;
  virtual void clear() = 0;
  // Writes what has changed and returns when it is safe; false when it isn't.
  virtual bool commit() = 0;
  // Begins to write what has changed.
  virtual void hurry() {}
};

}  // namespace gs
