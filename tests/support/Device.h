/*
 * Gives tests a fixture in which native modules are played by a Phone and time is moved by pass().
 * plugIn() registers a Phone under the name of an extension, calls to it are noted and answered
 * from `answers`, and pass() lets timers and system catch up. What a Phone records is static, so
 * Device clears it before each test.
 */
#pragma once

#include <memory>

#include <gtest/gtest.h>

#include "app/device/Facebook.h"
#include "app/device/Helpshift.h"
#include "app/device/OrvoMobile.h"
#include "runtime/core/Json.h"
#include "runtime/core/Log.h"
#include "support/TestFolder.h"

namespace match {

using rt::Value;

// A phone that answers as the test says and notes what it is asked.
struct Phone : rt::NativeModule {
  static inline Phone* current = nullptr;
  static inline Value answers;
  static inline std::string asked;
  // The function that came last among the arguments.
  static inline Value callback;

  Phone() { current = this; }
  Value call(std::string_view function, const Value::List& arguments) override {
    if (function != "setAppObject") asked += std::string(function) + rt::writeJson(arguments) + " ";
    for (const Value& each : arguments)
      if (each.isFunction()) callback = each;
    return answers[function];
  }
  using NativeModule::callGame;
  using NativeModule::sendStatus;
};

inline Value result(Value value) {
  return Value::object({{"status", 0}, {"result", std::move(value)}});
}

struct Device : testing::Test {
  Device() {
    clock.hold();
    NativePlatform::current = {&system, &timers};
    Phone::answers = Value::object();
    Phone::asked.clear();
    Phone::callback = {};
  }
  ~Device() override {
    // These end while the system and the timers still exist, since members go only after this
    // body. The platform, which points at both, is cleared last.
    Helpshift::end();
    Facebook::end();
    OrvoMobile::end();
    NativePlatform::current = {};
  }
  void plugIn() {
    plugIn("com.orvo.mobile", "OrvoMobile");
    OrvoMobile::init();
  }
  void plugIn(std::string_view extension, std::string_view context) {
    system.modules.add(extension, rt::join(extension, '.', context),
                       [] { return std::make_unique<Phone>(); });
  }
  void pass() {
    clock.advance(0.1);
    timers.update();
    system.update();
  }

  // The order matters: the timers take the clock and the system takes the folder, so those must be
  // made first.
  rt::TestFolder folder;
  rt::Clock clock;
  rt::Timers timers{clock};
  rt::System system{"test", {folder.path(), folder.path()}};
  rt::EventDispatcher owner;
};

}  // namespace match
