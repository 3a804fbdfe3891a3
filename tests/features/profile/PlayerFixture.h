#pragma once

#include <memory>

#include <gtest/gtest.h>

#include "config/BootstrapConfig.h"
#include "features/profile/User.h"
#include "gs/GS.h"
#include "gs/system/Runtime.h"
#include "support/TestFolder.h"

namespace match {

// A player whose services run on a folder of their own, without a picture.
struct PlayerFixture : testing::Test {
  // Keeps everything in a folder of its own, or in one that outlives it. `services` stand in for the usual
  // ones, by interface.
  explicit PlayerFixture(const std::string& place = {}, rt::Value services = rt::Value::object())
      : data(place.empty() ? folder / "data" : place), services(std::move(services)) {
    clock.hold();
    start();
  }
  ~PlayerFixture() override { stop(); }

  void start() {
    system = std::make_unique<rt::System>("velloran", rt::System::Places{"", data});
    gs::Runtime::current = rt::make<gs::Runtime>(timers, *system, *application);
    rt::Value descriptor = BootstrapConfig(system->content).getParsedObject("GSDescriptor_live");
    for (const char* fact : {"appVersion", "osVersion", "deviceIdentifier", "locale", "store"})
      descriptor.set(fact, "test");
    if (services.size() > 0) descriptor.set("di", services);
    gs::GS::init(descriptor, [](bool) {});
    record = rt::make<GSUser>(clock, questions);
    user = rt::make<User>(User::Services{*bus, clock, questions, *record, flags});
    user->keepIn(gs::GS::api().persistence());
    pass();
  }
  // The player has left; `start` is the next day.
  void stop() {
    if (gs::GS::isInitialized()) gs::GS::api().persistence().saveNow();
    user = nullptr;
    gs::GS::reset();
    gs::Runtime::current = nullptr;
  }
  void pass(double seconds = 0.1) {
    clock.advance(seconds);
    timers.update();
    system->update();
  }
  static rt::Value state() { return GSUser::state(); }

  rt::TestFolder folder;
  std::string data;
  rt::Value services;
  rt::Clock clock;
  rt::Timers timers{clock};
  rt::Ref<rt::EventDispatcher> application = rt::make<rt::EventDispatcher>();
  rt::Ref<rt::EventDispatcher> bus = rt::make<rt::EventDispatcher>();
  std::unique_ptr<rt::System> system;
  GameQuestions questions;
  SessionFlagsVO flags;
  rt::Ref<GSUser> record;
  rt::Ref<User> user;
};

}  // namespace match
