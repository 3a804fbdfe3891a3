#pragma once

#include <map>
#include <string>
#include <string_view>

#include "features/GameQuestions.h"
#include "features/rewards/GrantLedger.h"
#include "runtime/core/EventDispatcher.h"
#include "runtime/core/Timers.h"

namespace match {

// Three boosters that are chosen before a level can be free for some time, under ids of their own:
// "unlimited_rainbow", "unlimited_plus_moves" and "unlimited_bomb". More time lengthens what runs.
class UnlimitedBoosterManager final : public AbstractPersistableObject<UnlimitedBoosterManager> {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.UnlimitedBoosterManager";

  struct Services {
    rt::EventDispatcher& bus;
    rt::Timers& timers;
    GameQuestions& questions;
  };
  explicit UnlimitedBoosterManager(const Services& services) : _services(services) {}

  // By unlimited id: time is left.
  bool isBoosterActive(std::string_view boosterKey) const;
  // By the id of the booster that is free.
  bool isAnActiveUnlimitedBooster(std::string_view key) const;
  static bool isAnUnlimitedBooster(std::string_view key);
  bool isThereAnyUnlimitedBoosterActive() const;
  // In seconds, by either id.
  int getTimeLeft(std::string_view key) const;

  // Whether the player has been told what free boosters are.
  bool tutorialSeen() const { return _tutorialSeen; }
  void tutorialSeenSetViewed();

  // "unlimited_booster:unlimited_rainbow" can be granted, in seconds.
  void joinLedger(GrantLedger& ledger);

  rt::Value persist(std::string_view key) override;
  void recover(std::string_view key, uint32_t storedVersion, const rt::Value& blob) override;

 protected:
  void onCreated() override;

 private:
  // In seconds since 1970.
  struct Time {
    double start = 0, end = 0;
    // Everybody has heard of its end. It stays, since the clock may only have been ahead.
    bool isOver = false;
  };

  double now() const;
  bool isRunning(std::string_view id) const;
  double extended(std::string_view id, double seconds) const;
  void setEnd(std::string_view id, double end);
  void onAcquired(rt::Event& event);
  void onBought(rt::Event& event);
  void onExpired(rt::Event& event);
  void onTick();

  Services _services;
  std::map<std::string, Time, std::less<>> _times;
  rt::Ref<rt::Timer> _ticker;
  bool _tutorialSeen = false;
};

}  // namespace match
