#pragma once

#include <functional>
#include <string_view>

#include "gs/di/Injector.h"

namespace gs {

// The last step of the start: says once whether the library may run.
class Bootstrap : public rt::Object {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.bootstrap.Bootstrap";
  using Callback = std::function<void(bool success)>;

  void setCallback(Callback callback) { _callback = std::move(callback); }
  virtual void bootstrap(Injector& injector) = 0;

 protected:
  void fireCallback(bool success);

 private:
  Callback _callback;
};

// For devices, which have all that they need.
class NullBootstrap : public Bootstrap {
 public:
  static const rt::Class& type();
  void bootstrap(Injector&) override { fireCallback(true); }
};

// A service that can't begin without something that the server has.
class Bootstrappable : public PriorityService {
 public:
  virtual std::string_view bootstrapKey() const = 0;
  // None for no question.
  virtual rt::Value bootstrapRequest() = 0;
  virtual void bootstrap(const rt::Value& answer) = 0;
};

}  // namespace gs
