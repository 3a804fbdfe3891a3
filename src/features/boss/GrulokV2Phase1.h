#pragma once

#include <vector>

#include "features/boss/GrulokV2AbstractState.h"
#include "features/rewards/RewardDef.h"

namespace match {

class LevelDef;

// The first half: the player and a group bring stars, as many as the player's rank asks for, before the time
// is up. What was reached is paid in any case, and the duel follows.
//
// Stars only grow: a group that the server has changed, or tells late, takes nothing away. The goal is that
// of the rank with which the visit has begun.
class GrulokV2Phase1 final : public GrulokV2AbstractState {
 public:
  explicit GrulokV2Phase1(GrulokV2Context& context) : GrulokV2AbstractState(1, context) {}

  // ## What players see
  // Of all together, never more than the goal.
  int stars() const;
  int starsToFinish() const;
  int selfStars() const { return _selfStars; }
  int rank() const { return _rank; }
  // How much of the goal was reached, in whole percent, cut off. A tier of the rewards is reached by its
  // "percentage".
  int share() const;
  bool isReached(const rt::Value& tier) const;
  // What the last wins have brought and nobody has seen fly yet.
  int lastStarsAdded() const { return _lastStarsAdded; }
  void clearLastStarsAdded() { _lastStarsAdded = 0; }
  // Time is up, and the group's last stars are still being asked for: too early to tell how it went.
  bool isCounting() const;
  // It's over, one way or the other, and what was reached can be taken.
  bool isOver() const { return is(COMPLETED) || is(FAILED); }

  // ## What happens
  void setupState() override;
  void init() override;
  // Pays for coming.
  void startState() override;
  // Whether its stars will count.
  void levelStarts(const LevelDef& level);
  void updateState(const LevelDef& level, int stars);
  void addStarFromAd();
  void updateGroup(int othersStars);
  // Ends it when the time is up.
  void checkTime();
  std::vector<RewardDef> onClaimReward();
  bool canShowAdPopup(int stars) const;
  bool canWatchAd() const;
  int adsWatched() const { return _adsWatched; }
  void CheatGSStars(int stars);

  rt::Value getData() const override;
  void recover(const rt::Value& data) override;

 protected:
  double expiry() const override;

 private:
  bool counts(const LevelDef& level) const;
  void addStars(int stars);
  void checkGoal();
  void complete();
  void fail();
  void awaitGroup();

  int _selfStars = 0, _groupStars = 0, _lastStarsAdded = 0, _rank = 1, _adsWatched = 0;
  // The level in play, or the last one, if it counts.
  std::string _countedLevel;
  double _countedUntil = 0;
};

}  // namespace match
