#pragma once

#include <functional>
#include <vector>

#include "features/map/PomoWalk.h"

namespace match {

class MapScreen;
class PopupFlowManagerV2;
class User;

// The companion's way over the map. It stands where the player is; when a level was won, it walks to the next
// one and opens it, and nothing can be touched until then.
class MapAvatar : public PomoWalk {
 public:
  explicit MapAvatar(MapScreen& screen);
  ~MapAvatar() override;

  // Stands it at the furthest open level, or at the one before while that is still to be opened.
  void addPomoToMap();
  // Whether a level was won that the map hasn't opened yet.
  bool hasUnlock() const;
  void unlockLevel();
  // The player wants to go on: opens the next level first if need be.
  void nextLevel();
  // Above the map the next level offers itself once, when nobody else has anything to say.
  void offerNewest();
  // Carries it along the road to a button, which opens then.
  void movePomoTo(LevelButton* levelButton, std::function<void()> callback = {});

  // While it's on, a walk waits for "resumePomo".
  bool pomoWait = false;

 protected:
  void onCreated() override;

 private:
  std::vector<rt::Point> pathTo(const LevelButton& levelButton) const;
  void openWhereItStands(LevelButton& levelButton, std::function<void()> callback);
  void giveUp();
  void resumePomo();
  bool tellOfPassedFriend();
  void unlockAndPlayCallback();
  void beginTransition();
  void endTransition();
  void onRequestStartGame();
  void onPomoStopped(bool andPlay);
  bool introduceNext();
  void offerLevel();
  void onSyncJump();
  void onEpisodeUnlocked();
  void openEpisode();

  MapScreen& _screen;
  User& _user;
  PopupFlowManagerV2& _flow;
  std::function<void()> _waiting;
  // The next level is still to be offered, once the events have told all that they have to tell.
  bool _nextLevelTransitioning = false, _offersLevel = false;
  int _nextLevelTransitionPoint = 0;
};

}  // namespace match
