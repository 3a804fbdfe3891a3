#pragma once

#include <map>

#include "features/events/EventInstance.h"
#include "model/level/LevelDef.h"

namespace match {

// One hunt: a bandit sits on a level some way ahead. Whoever wins that level at the first go catches him,
// with all that he has taken; else he is gone. What becomes of him is kept with the event.
class WantedBanditosEventInstance final : public EventInstance {
 public:
  static constexpr Name TYPE = "wantedBanditosEvent";
  // What becomes of the bandit: he waits, his level is in play, he is caught, he has escaped, and all is
  // said.
  static constexpr Name IN_PROGRESS = "inProgress", PLAYING_LEVEL = "playingLevel", WON = "won",
                        LOST = "lost", ENDED = "ended";

  WantedBanditosEventInstance(const FeatureServices& services, rt::Value entry);
  static std::span<const Field<WantedBanditosEventInstance>> fields();
  // Whether what was kept of one still has a prize for the player.
  static bool owes(const rt::Value& entry) { return entry["currentState"].text() == WON; }
  // By "enabled" of its config, which may change at any time.
  static bool isEnabled();

  // By numeric id.
  int banditosLevelToWin() const { return _banditosLevelToWin; }
  void setBanditosLevelToWin(int level);
  const std::string& currentState() const { return _currentState; }
  void setCurrentState(Name state);
  const std::string& currentBandito() const { return _currentBandito; }
  void setCurrentBandito(const std::string& bandito);
  // His level is in play.
  bool isPlayingBanditoLevel = false;

  void switchOff();
  void startLevel(const LevelDef& level);
  void countBooster(std::string_view id);
  // True when that was his.
  bool winLevel(const LevelDef& level);
  void loseLevel(const LevelDef& level) const;

  void initEvent() override;
  std::vector<RewardDef> claimRewards(int tier = -1) override;
  std::vector<RewardDef> getRewardsArray(int tier = 0) override;

 protected:
  void onCreated() override;
  void read(const rt::Value& entry) override;
  void onTimerUpdate() override;

 private:
  bool isTarget(const LevelDef& level) const;
  bool drawBandito();
  const rt::Value& rewardSet() const;
  void trackEnd(const char* result) const;

  int _banditosLevelToWin = 0, _keepPlayingBought = 0;
  std::string _currentState{IN_PROGRESS}, _currentBandito;
  std::map<std::string, int, std::less<>> _boosterUsed;
};

}  // namespace match
