#include "features/social/PassedFriendManager.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "features/profile/User.h"

namespace match {

PassedFriendManager::PassedFriendManager(Services services) : _services(std::move(services)) {
  rt::EventDispatcher& bus = _services.bus;
  bus.on<&PassedFriendManager::onStartGame>(NotificationType::START_GAME, *this);
  bus.on<&PassedFriendManager::onCompleteGame>(NotificationType::COMPLETE_GAME, *this);
  bus.on<&PassedFriendManager::reset>(NotificationType::FAIL_GAME, *this);
  bus.on<&PassedFriendManager::onUnlockLevel>(NotificationType::UNLOCK_LEVEL, *this);
}

rt::Value PassedFriendManager::passedFriend() {
  if (_passedFriend.size() == 0) {
    return rt::Value::object(
        {{"id", ""}, {"name", "Unknown Unknown"}, {"score", "---"}, {"rank", 0}, {"photoUrl", ""}});
  }
  if (!_passedFriend["name"] || !_passedFriend["photoUrl"]) {
    const rt::Value known = _services.questions.friendById(_passedFriend["id"].text());
    for (const char* fact : {"name", "photoUrl"}) _passedFriend.set(fact, known[fact]);
  }
  return _passedFriend;
}

void PassedFriendManager::reset() {
  _passedFriend = {};
  _previousHighScore = _currentHighScore = 0;
  _mode = {};
}

int PassedFriendManager::bestScore() const {
  User& user = _services.user;
  return user.getBestLevelScore(user.currentEpisode(), user.currentGame(),
                                _services.questions.epicFiestaMapEvent());
}

void PassedFriendManager::onStartGame() {
  if (!_services.isSocialConnected()) return;
  reset();
  _previousHighScore = bestScore();
}

void PassedFriendManager::onCompleteGame() {
  _isWaiting = true;
  const int win = ++_win;
  if (!_services.isSocialConnected()) return complete();
  _currentHighScore = bestScore();
  if (_currentHighScore <= _previousHighScore || _passedFriend.size() > 0) return complete();
  if (!_services.questions.friendsScoresByLevel.isAnswered()) return complete();
  _services.timers.after(PATIENCE, *this, [this, win] {
    if (win == _win) complete();
  });
  _services.questions.friendsScoresByLevel(
      _services.user.currentLevel(),
      [self = rt::Weak<PassedFriendManager>(this), win](const rt::Value& scores) {
        if (self && self->_isWaiting && win == self->_win) self->onScores(scores);
      });
}

void PassedFriendManager::complete() {
  if (std::exchange(_isWaiting, false))
    _services.bus.dispatchEventWith(NotificationType::COMPLETE_FRIEND_PASS, true);
}

// The popup says "completeFriendPass" when it closes.
void PassedFriendManager::onScores(const rt::Value& scores) {
  const bool canShow = choosePassed(scores) && _services.user.isAdult() && _services.isNetworkAvailable() &&
                       !GameConfig::SCORE_REMOVAL_ENABLED;
  if (canShow && _services.questions.showPassedFriend()) {
    _isWaiting = false;
    return;
  }
  complete();
}

// The best of those whom the new score has overtaken. False when there is none, or it doesn't count here.
bool PassedFriendManager::choosePassed(const rt::Value& scores) {
  // Somebody may have been passed on the map while the scores were on their way: that one stays.
  if (_passedFriend.size() > 0) return false;
  int best = -1, rank = 2;
  for (const rt::Value& each : scores.items()) {
    const int score = each["score"].integer();
    if (score < _previousHighScore || score >= _currentHighScore || score <= best) continue;
    best = score;
    _passedFriend = each;
  }
  const GameQuestions& questions = _services.questions;
  if (best < 0 || questions.inEpicFiestaMap() || questions.isPlayingEndOfContent()) return false;
  for (const rt::Value& each : scores.items()) rank += each["score"].integer() > best;
  _passedFriend.set("rank", rank);
  _mode = rank == 2 ? TOP_SCORE : PASSED_LIST;
  _game = _services.user.currentGame();
  _episode = _services.user.currentEpisode();
  return true;
}

void PassedFriendManager::onUnlockLevel() {
  _services.questions.friendWithPreviousLevel(
      _services.user.unlockedLevel(), [self = rt::Weak<PassedFriendManager>(this)](const rt::Value& passed) {
        if (!self || passed.size() == 0) return;
        self->_passedFriend = passed;
        self->_mode = PASSED_MAP;
        self->_game = self->_services.user.unlockedGame();
        self->_episode = self->_services.user.unlockedEpisode();
      });
}

}  // namespace match
