#pragma once

#include "features/GameQuestions.h"
#include "features/costumes/GrantTotals.h"
#include "runtime/core/EventDispatcher.h"
#include "runtime/core/Timers.h"

namespace match {

class User;

// What costumes need to help in levels: one pool for all of them, which time refills, also while the game is
// closed. What is won beyond it becomes a time in which nothing costs any.
class GlobalEnergyManager final : public AbstractPersistableObject<GlobalEnergyManager> {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.GlobalEnergyManager";

  struct Services {
    rt::EventDispatcher& bus;
    rt::Timers& timers;
    GameQuestions& questions;
    User& user;
  };
  explicit GlobalEnergyManager(const Services& services) : _services(services) {}

  // `minLevel` is the costumes' own.
  void init(int minLevel);
  // "global_energy" and, in seconds, "infinite_global_energy" can be granted, and the first one spent.
  void joinLedger(GrantLedger& ledger);

  // Costumes need energy, and not charges of their own.
  bool globalEnergyEnabled() const;
  int amountEnergy() const { return _amountEnergy; }
  int maxEnergy() const { return _maxEnergy; }
  bool infiniteEnergy() const { return _infiniteEnergy; }
  // In seconds; until the next unit comes.
  int getTimeLeft() const;
  int getTimeLeftInfiniteEnergy() const;
  // "4:05" until the next unit, or as long as nothing costs any, "1:04:05".
  std::string timeText() const;

  // A part that the player has already. Who calls it tells of it, with `tell`, when all has been paid.
  void duplicatedPiece();
  int duplicateAmount() const { return _duplicateAmount; }
  void tell();

  // Players hear once what to do without energy.
  bool isTutorialShown() const { return _isTutorialShown; }
  void setTutorialShown();
  // The first time that energy takes the place of charges.
  bool isFirstTime();

  static std::span<const Field<GlobalEnergyManager>> fields();

 private:
  int64_t now() const;
  void add(int amount);
  void gain(int amount);
  void fill();
  void catchUp();
  void onTick();
  void extendInfinite(int minutes);

  Services _services;
  GrantTotals _granted;
  bool _isOn = false, _isTutorialShown = false, _isTutorialReset = false;
  int _minLevel = 0;
  int _amountEnergy = 100, _maxEnergy = 0, _duplicateAmount = 0;
  // In seconds; 0 when none comes back.
  int _refillInterval = 0;
  // In seconds since 1970.
  double _lastRefill = 0, _infiniteStart = 0, _infiniteEnd = 0;
  bool _infiniteEnergy = false;
};

}  // namespace match
