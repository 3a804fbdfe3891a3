#pragma once

#include <chrono>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "config/SessionFlagsVO.h"
#include "features/GameQuestions.h"
#include "features/rewards/GrantLedger.h"
#include "model/LevelGuest.h"
#include "runtime/core/EventDispatcher.h"
#include "runtime/core/Timers.h"

namespace match {

class User;

// The player's lives. The first move of a level takes one, a win brings it back, and time brings the others,
// also while the game is closed. The place of the life in play stays free for it as long as its level runs.
//
// For some time lives may cost nothing: unlimited lives, which the player has bought, won or been given, and
// happy hours, which "happyHourConfig" has for everybody.
class LifeManager final : public AbstractPersistableObject<LifeManager>, public LevelGuest {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.LifeManager";
  // Told on `events`: every second and on every change; and that time has brought lives, with their number.
  static constexpr std::string_view CHANGE = "change", LIFE_CHANGED_ON_TIMER = "lifeChangedOnTimer";
  static constexpr std::string_view EMPTY_TIMER_STRING = "--:--";
  // What `numLife` says while they are unlimited.
  static constexpr int UNLIMITED = 100;
  // No happy hours, and no offers of unlimited lives, up to here.
  static constexpr int FTUE_MIN_LEVEL = 5;

  using Duration = std::chrono::milliseconds;

  struct Services {
    rt::EventDispatcher& bus;
    rt::Timers& timers;
    GameQuestions& questions;
    const SessionFlagsVO& flags;
    User& user;
  };
  explicit LifeManager(const Services& services) : _services(services) {}

  // Brings what has come while the game was closed, and goes on from there.
  void init(int maxNumLife, int replenishTime);
  rt::EventDispatcher& events() const { return *_events; }

  int numLife();
  void setNumLife(int lives);
  int maxNumLife() const { return _maxNumLife; }
  bool isLifeAtMax() const { return _numLife >= _maxNumLife; }
  // As many as there is room for; none while they cost nothing.
  void addALife(int amount = 1);
  // Lives cost nothing now.
  bool isFree() { return infiniteActive() || happyHourActive(); }

  // Until the next life, "4:05"; EMPTY_TIMER_STRING while none comes.
  std::string timeToSpawnFormatted();
  // In seconds, until all are there; 0 while they are unlimited.
  int timeToFullReSpawn();

  // ## A life for a video, some in a period
  bool adVideoLivesAllowed();
  void addALifeFromVideo();

  // ## Unlimited lives
  static constexpr int INFINITE_LIVES_CUSTOM_TIER = -1;
  enum class InfiniteType : uint8_t { EVENT, PURCHASE, GIFT };
  bool infiniteActive();
  // Begins now, or lengthens what runs.
  void infiniteCustomStart(InfiniteType type, Duration time);
  // In hours, as the config has it for that tier, 0 to 7.
  double getInfiniteTime(int tier) const;
  // Of what is left, to the next half hour.
  double infiniteHoursLeft() const;
  int currInfiniteTier() const { return _currInfiniteTier; }
  // Whether a purchase may bring some as its bonus.
  bool infiniteAvailable() const;
  // There is something to tell the player. Who was given unlimited lives knows it.
  bool canShowInfinitePopup();
  std::string timeLeftForInfinite();

  // ## Happy hours
  bool happyHourActive() const;
  // Until lives cost something again.
  std::string timeLeftForHappyHour();
  // In whole hours, at least 1.
  int roundedTimeLeftForHappyHour();
  // Where both run at once: which of them came first. Else 0.
  static constexpr int HH_ACTIVE_FIRST = 1, UL_ACTIVE_FIRST = 2;
  int activeFirst() const { return _activeFirst; }

  // "life", and "unlimited_lives" in seconds. "unlimited_lives:gift" was given by somebody who tells of it,
  // "unlimited_lives:tier2" came with a purchase, as long as that tier has it, and
  // "unlimited_lives:won_tier7" was won.
  void joinLedger(GrantLedger& ledger);

  // ## For developers
  void setLivesToZero() { setNumLife(0); }
  void infiniteWipe();
  void startUnlimitedLivesEvent();
  void endUnlimitedLivesEvent() { _happyHourOverrideEnd = 0; }
  // Videos may bring as many as in a new period.
  void resetVideoAdLives() { _currVideoAdLives = 0; }

  // ## In a level
  void attemptStarts(const LevelDef&) override { _isLifeInPlay = _isLastInPlay = false; }
  void firstMoveMade(bool byPlayer) override;
  void lifeReturned() override;
  void attemptLost(const LevelDef&, bool moved) override;

  static std::span<const Field<LifeManager>> fields();

 private:
  double now() const;
  double nowInMilliseconds() const;
  void refill();
  void onTick();
  void changed();
  bool isFull() const { return _numLife >= _maxNumLife - (_isLastInPlay ? 1 : 0); }
  int timeToSpawn() const;
  bool areVideosSpent() const;
  void onRequestStartGame();
  void endLifeInPlay();
  void keepInfinite(InfiniteType type, int tier, double end);
  void infiniteBegun(InfiniteType type);
  double extended(Duration time) const;
  void clearInfinite();
  // In seconds since 1970.
  std::optional<double> happyHourEnd() const;
  int freeTimeLeft();

  Services _services;
  const rt::Ref<rt::EventDispatcher> _events = rt::make<rt::EventDispatcher>();
  rt::Weak<GrantLedger> _ledger;
  int _maxNumLife = 1, _replenishTime = 1;
  int _numLife = 0;
  // When the time for the next life began, and up to when it was counted; in seconds since 1970.
  double _lastReplenishTimestamp = 0, _seen = 0;
  // All were there before the one that is in play: nobody comes in its place.
  bool _isLifeInPlay = false, _isLastInPlay = false;
  int _currVideoAdLives = 0;
  double _videoAdTimeStamp = 1;
  // In milliseconds since 1970; 1 is never. They stay when they are over: the clock may only have been ahead.
  double _infinite_given_at = 1, _infinite_expires_at = 1, _infinite_purchased_at = 1;
  bool _infinite_purchased = false, _infinite_won = false, _infinite_gift = false;
  // Their end has brought all lives.
  bool _isInfiniteOver = false;
  int _currInfiniteTier = INFINITE_LIVES_CUSTOM_TIER;
  int _activeFirst = 0;
  double _happyHourOverrideEnd = 0;
};

}  // namespace match
