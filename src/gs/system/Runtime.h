#pragma once

#include <string_view>

#include "runtime/core/EventDispatcher.h"
#include "runtime/core/Timers.h"
#include "runtime/system/System.h"

namespace gs {

// What the library stands on. The program sets `current` once, before `GS::init`; it outlives every instance.
class Runtime : public rt::Object {
 public:
  static constexpr std::string_view KEY = "com.orvo.gs.system.Runtime";

  // `application` sends "activate", "deactivate", "suspend" and "exiting": the window does.
  Runtime(rt::Timers& timers, rt::System& system, rt::EventDispatcher& application)
      : timers(timers), system(system), application(application) {}

  rt::Timers& timers;
  rt::System& system;
  rt::EventDispatcher& application;

  static inline rt::Ref<Runtime> current;
};

}  // namespace gs
