#pragma once

#include "app/AbstractPersistableObject.h"
#include "features/events/FeatureServices.h"
#include "features/events/LiveFeature.h"
#include "model/LevelGuest.h"

namespace match {

class Board;

// A medal that the player has for some weeks and can wear for one level: it brings some of the goals, or more
// moves. After its first move it's used up, or rests for a while where "medalOfEverlastingLifeConfig" says
// so. The first time it is explained, and costs nothing. What players see of it is in MOELViews.cpp.
class MOELManager final : public AbstractPersistableObject<MOELManager>,
                          public LiveFeature,
                          public LevelGuest {
 public:
  static constexpr std::string_view KEY = "com.vessoria.match.controller.MOELManager";
  // Of the tutorials.
  static constexpr std::string_view TUTORIAL = "MEDAL";

  explicit MOELManager(const FeatureServices& services);
  // None without a game.
  static MOELManager* current();
  static const rt::Value& config();

  // A new medal for a new event.
  void init() override;
  void award();

  bool isAvailable();
  bool isAboveMinLevel() const;
  // In seconds, until it's gone, or has rested if that is sooner.
  double remainingTime();
  bool isOnCooldown();
  // Nobody has explained it to the player yet.
  bool inTutorial() const { return _inTutorial; }
  // The player's next level explains something else first.
  bool isHeldBack() const;
  bool isWorn() const { return _isWorn; }
  void setWorn(bool isWorn) { _isWorn = isWorn; }

  // The level begins: who wears it gets its bonus, and `done` follows. False when there is none.
  bool apply(Board& board, const GameQuestions::Then& done);
  void firstMoveMade(bool byPlayer) override;
  void attemptLost(const LevelDef& level, bool moved) override;

  void updateManager() override;
  bool showPopup(std::function<void()> closed) override;
  void addBadge(BadgeLayoutGroup& column) override;

  // ## For developers: it's explained again; an event of its own begins.
  void reset();
  void startEvent(int seconds, bool isMultiple);

  static std::span<const Field<MOELManager>> fields();

 private:
  double now() const;
  int newestLevelId() const;
  void answer();
  void onTap();
  // The level is over, or the player has left it: what was worn for it has had its turn.
  void endLevel();
  void consume();
  void track(std::string_view event, const rt::Value& more) const;

  const FeatureServices _services;
  // In seconds since 1970.
  double _startTime = 0, _endTime = 0;
  bool _isMultiple = false;
  bool _isWorn = false;
  // It has given its bonus, and not been used up yet.
  bool _isApplied = false;
  // Its popup has come in this run, and on this map.
  bool _isSeen = false, _isSeenHere = false;

  // ## Kept
  bool _active = false, _eventEnded = false, _inTutorial = true, _onCooldown = false;
  double _cooldownStartTime = 0;
  std::string _eventId;
};

}  // namespace match
