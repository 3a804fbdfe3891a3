#pragma once

#include <functional>
#include <string_view>

#include "features/GameQuestions.h"
#include "runtime/core/EventDispatcher.h"
#include "runtime/core/Timers.h"

namespace match {

class User;

// Notices when the player beats a friend: at a level, by a new best score, or on the map. A level's end waits
// for it: after each win it says "completeFriendPass", once, whatever becomes of the question to the server.
// It must hear of a win before any screen does.
class PassedFriendManager : public rt::Object {
 public:
  using Mode = std::string_view;
  // Passed somebody at a level; everybody there; or somebody on the map.
  static constexpr Mode PASSED_LIST = "passedList", TOP_SCORE = "topScore", PASSED_MAP = "passedMap";

  struct Services {
    rt::EventDispatcher& bus;
    rt::Timers& timers;
    GameQuestions& questions;
    User& user;
    std::function<bool()> isSocialConnected;
    std::function<bool()> isNetworkAvailable;
  };
  explicit PassedFriendManager(Services services);

  bool friendWasPassed() const { return _services.isSocialConnected() && _passedFriend.size() > 0; }
  // {id, name, score, rank, photoUrl}; a stranger when there is none.
  rt::Value passedFriend();
  Mode currentMode() const { return _mode; }
  int currentGame() const { return _game; }
  int currentEpisode() const { return _episode; }
  void reset();

 private:
  // So long at most a level's end waits for the friends' scores.
  static constexpr double PATIENCE = 4;

  int bestScore() const;
  void onStartGame();
  void onCompleteGame();
  void onUnlockLevel();
  void onScores(const rt::Value& scores);
  bool choosePassed(const rt::Value& scores);
  void complete();

  Services _services;
  rt::Value _passedFriend;
  int _previousHighScore = 0, _currentHighScore = 0;
  Mode _mode;
  int _game = 0, _episode = 0;
  // Counts the wins, so that a late answer isn't taken for the next one's.
  int _win = 0;
  bool _isWaiting = false;
};

}  // namespace match
