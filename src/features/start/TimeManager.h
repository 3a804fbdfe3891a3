#pragma once

#include <functional>

#include "gs/persist/Persistence.h"
#include "gs/services/ServerTime.h"
#include "runtime/core/Clock.h"

namespace match {

// The game's own clock, by which daily rewards are due: the server's time, counted on by the second. A player
// who changes the device's time gains nothing. A game that has no server goes by the device.
class TimeManager final : public rt::Object, public gs::Persistable {
 public:
  struct Services {
    rt::EventDispatcher& bus;
    const rt::Clock& clock;
    // None: there is no server that could tell the time.
    gs::ServerTime* server;
    gs::Persistence* persistence;
    // Developers want to travel in time.
    std::function<bool()> followsDevice;
  };
  explicit TimeManager(Services services) : _services(std::move(services)) {}

  // The first server ever has told the time: what was written down by the device's time has to move by so
  // many milliseconds.
  std::function<void(double)> onServerFound;

  // In milliseconds since 1970.
  double time() const;

  std::string_view persistableName() const override { return "com.vessoria.match.controller.TimeManager"; }
  uint32_t persistableVersion() const override { return 0; }
  rt::Value persist(std::string_view key) override;
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;

 protected:
  void onCreated() override;

 private:
  // Least time between two saves.
  static constexpr double TOLERANCE = 300000;

  void onServerTime(rt::Event& event);
  void onSecond();
  void trySaving();
  double deviceTime() const { return static_cast<double>(_services.clock.epochMilliseconds()); }

  Services _services;
  double _currentTime = deviceTime(), _lastSavedTime = 0;
  // Some server has told the time before, maybe in another run.
  bool _hasServerTime = false;
};

}  // namespace match
