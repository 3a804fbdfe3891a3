/*
 * Lets a test run the whole library by hand, without a network or real time. Machine owns the
 * clock, timers and system and makes them the current Runtime; Library starts the library on top,
 * with a scripted backend and state named in its descriptor. Time and callbacks move on when a
 * test calls pass(), and requests are answered when it calls answer().
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "gs/GS.h"
#include "gs/backend/Backend.h"
#include "gs/di/Service.h"
#include "gs/system/Runtime.h"
#include "runtime/core/Json.h"
#include "support/TestFolder.h"

namespace gs {

// A machine with a clock that the test moves.
struct Machine {
  // Without a folder it has one of its own, for as long as it runs.
  explicit Machine(const std::string& data = {}) : data(data.empty() ? folder.path() : data) {
    clock.hold();
    Runtime::current = rt::make<Runtime>(timers, system, *application);
  }
  // The library goes first, while the runtime its services were started on is still in place.
  ~Machine() {
    GS::reset();
    Runtime::current = nullptr;
  }
  // The clock moves before the timers look at it, so whatever falls due within these seconds runs
  // in this very pass.
  void pass(double seconds = 0.016) {
    clock.advance(seconds);
    timers.update();
    system.update();
  }

  // Members are made in this order, and it matters: data may take its path from folder, system
  // needs data, and timers hold on to clock.
  rt::TestFolder folder;
  const std::string data;
  rt::Clock clock;
  rt::Timers timers{clock};
  rt::System system{"test", {data, data}};
  rt::Ref<rt::EventDispatcher> application = rt::make<rt::EventDispatcher>();
};

// Answers when the test says so.
class ScriptedBackend : public Backend {
 public:
  static const rt::Class& type();
  bool isConnected() const override { return connected; }
  std::string clientId() const override { return "me"; }
  // The outcome is told before connect returns, not on a later turn.
  void connect(Connected success, Failed error) override {
    ++connects;
    if (!connected) return error("no net");
    success();
  }
  void sendRequest(const BackendRequest& request) override { sent.push_back(request); }
  void cancelRequest(uint32_t) override {}

  // Answers the latest request. If none was sent, the index wraps around and at() throws.
  void answer(const char* record) {
    delegate()->onResponse(sent.at(sent.size() - 1).id, rt::parseJson(record));
  }

  std::vector<BackendRequest> sent;
  bool connected = true;
  int connects = 0;
};

// A state that nobody keeps.
class ScriptedState : public StateManager {
 public:
  static const rt::Class& type();
  const rt::Value& userState() const override { return user; }
  bool isSocialConnected() const override { return account.has_value(); }
  const rt::Value& state() const override { return user; }
  Text socialNetwork() const override { return {}; }
  Text socialNetworkId() const override { return {}; }
  void syncOp(std::string_view name, const rt::Value&) override { heard += name; }
  // Done is never called, so an operation started here stays without an answer.
  void asyncOp(std::string_view name, const rt::Value& params, Done) override {
    heard += std::string(name) + rt::writeJson(params);
  }
  void update() override {}
  Text socialId() const override { return account; }
  void setSocialId(const Text& id) override { account = id; }

  Text account;
  rt::Value user = rt::Value::object();
  std::string heard;
};

// The library over both, with more of a descriptor on top.
struct Library : Machine {
  // Keys in more replace whole entries: a new "di" drops both scripted services unless it names
  // them again.
  static rt::Value descriptor(const char* more = "{}") {
    rt::Value all = rt::parseJson(R"({
      "version": 1, "platform": "device", "gameId": "v", "appVersion": "1.0", "osVersion": "x", "locale": "en",
      "timezone": "CET", "store": "shop", "deviceIdentifier": "d1", "syncOps": null, "asyncOps": null,
      "di": {"com.orvo.gs.backend.Backend": "test.ScriptedBackend",
             "com.orvo.gs.state.StateManager": "test.ScriptedState"}})");
    const rt::Value changes = rt::parseJson(more);
    for (const auto& [key, value] : changes.members()) all.set(key, value);
    return all;
  }

  // The start is finished on a later turn, so one pass is needed before the library is ready.
  explicit Library(const char* more = "{}") {
    GS::init(descriptor(more), [](bool) {});
    pass();
  }
  template <class T>
  T& get() {
    return *GS::api().service<T>();
  }
  ScriptedBackend& backend() { return dynamic_cast<ScriptedBackend&>(get<Backend>()); }
};

}  // namespace gs
