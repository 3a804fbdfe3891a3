#pragma once

#include "app/AbstractPersistableObject.h"
#include "features/events/LiveFeature.h"
#include "runtime/core/Timers.h"

namespace match {

class MysteryTowerManager;
struct GameQuestions;

// Gives whoever has no key a new one, a day after they began their last climb.
class MysteryTowerMenuTimer final : public AbstractPersistableObject<MysteryTowerMenuTimer>,
                                    public LiveFeature {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.mysteryTower.MysteryTowerMenuTimer";

  struct Services {
    rt::EventDispatcher& bus;
    rt::Timers& timers;
    GameQuestions& questions;
    MysteryTowerManager& tower;
  };
  explicit MysteryTowerMenuTimer(const Services& services) : _services(services) {}

  // It begins as soon as the tower is open.
  void init() override;
  void updateManager() override { init(); }
  // In seconds, until the next key may come; 0 or less when it's due.
  double getTimeLeft() const;

  static std::span<const Field<MysteryTowerMenuTimer>> fields();

 private:
  double now() const;
  void onTimer();
  void restart();
  void giveKey();

  Services _services;
  double _finalTime = 0;  // in seconds since 1970; 0 before the first climb
  bool _isRunning = false;
};

}  // namespace match
