#include "features/boss/GrulokV2Phase2.h"

#include <algorithm>

#include "features/boss/GrulokV2Context.h"
#include "features/profile/User.h"
#include "model/level/LevelDef.h"

namespace match {

double GrulokV2Phase2::expiry() const {
  return _context.eventExpireServerTime();
}

bool GrulokV2Phase2::isLevelWon(int game) const {
  const auto& won = _levelStats.items();
  return std::any_of(won.begin(), won.end(), [&](const rt::Value& each) { return each["game"] == game; });
}

// ---- From beginning to end

void GrulokV2Phase2::setupState() {
  _lastEventLevelUnlocked = static_cast<int>(_levelStats.size());
  _numberOfTries = 0;
  reset();
}

void GrulokV2Phase2::reset() {
  _pomoLives = POMO_MAX_LIFE;
  _grulokLives = GRULOK_MAX_LIFE;
  _unlockedLevel = 0;
  _currentLevel = 1;
  _levelStats = rt::Value::list();
  _inLevel = _hasWon = false;
  setStatus(INTRO);
}

// The game has ended in one of its levels. If that was won, the next one to hear of it is `updateState`.
void GrulokV2Phase2::init() {
  if (_context.services().user.openWin().isObject() || !std::exchange(_inLevel, false)) return;
  if (is(IN_PROGRESS)) losePomoLife();
  _context.store();
}

void GrulokV2Phase2::startState() {
  GrulokV2AbstractState::startState();
  _context.track("onPhaseTwoInit");
}

// ---- Levels

void GrulokV2Phase2::levelStarts() {
  _hasWon = false;
  setInLevel(true);
}

void GrulokV2Phase2::setInLevel(bool isIn) {
  if (!is(IN_PROGRESS) || std::exchange(_inLevel, isIn) == isIn) return;
  _context.store();
}

// A star for a video has a win reported again; it has taken its life already.
void GrulokV2Phase2::updateState(const LevelDef& level, int stars, int score) {
  if (!is(IN_PROGRESS) || getTimeLeft() < 0 || (_hasWon && isLevelWon(level.game))) return;
  _hasWon = true;
  --_grulokLives;
  _inLevel = false;
  _context.track("onPhaseTwoLevelUp");
  _levelStats.push(rt::Value::object(
      {{"episode", level.episode}, {"game", level.game}, {"stars", stars}, {"score", score}}));
  _context.store();
  if (_grulokLives > 0) return;
  _lastEventLevelUnlocked = static_cast<int>(_levelStats.size());
  exitState();
  _context.track("onPhaseTwoComplete");
}

void GrulokV2Phase2::failLevel() {
  _inLevel = false;
  if (!is(IN_PROGRESS) || getTimeLeft() < 0) return _context.store();
  losePomoLife();
  _context.track("onPhaseTwoLevelFailed");
}

void GrulokV2Phase2::losePomoLife() {
  --_pomoLives;
  _context.store();
  if (_pomoLives > 0) return;
  setStatus(FAILED);
  _context.track("onPhaseTwoFailed");
}

// Only by a win that has counted.
void GrulokV2Phase2::addCurrentLevel(int game) {
  if (!isLevelWon(game) || game != _unlockedLevel + 1) return;
  _unlockedLevel = game;
  _currentLevel = game + 1;
  _lastEventLevelUnlocked = game;
  _context.store();
}

// `tries` is what there will be then: the purchase may be carried out twice.
void GrulokV2Phase2::tryAgain(int tries) {
  if (tries <= _numberOfTries) return;
  reset();
  _numberOfTries = tries;
  setStatus(IN_PROGRESS);
}

// ---- The prize

std::vector<RewardDef> GrulokV2Phase2::onClaimReward() {
  if (!isWon()) return {};
  rt::Value promised = rt::Value::object();
  for (const auto& [name, reward] : _context.rewards()["phase2"].members())
    promised.set(reward["rewardName"].text(), reward["rewardAmount"]);
  return _context.pay({{GrulokV2Context::DUEL, promised}});
}

// ---- For developers

void GrulokV2Phase2::CheatSetGrulokLives(int delta) {
  _grulokLives += delta;
  _context.store();
}

void GrulokV2Phase2::CheatSetPomoLives(int delta) {
  _pomoLives += delta;
  _context.store();
}

void GrulokV2Phase2::CheatSetLevel(int current, int unlocked) {
  _currentLevel = current;
  _unlockedLevel = unlocked;
  _context.store();
}

void GrulokV2Phase2::CheatResetPhase() {
  reset();
}

// ---- What is kept

rt::Value GrulokV2Phase2::getData() const {
  return rt::Value::object({{"phase", phase},
                            {"status", getStateStatus()},
                            {"inLevel", _inLevel},
                            {"hasWon", _hasWon},
                            {"grulokLives", _grulokLives},
                            {"pomoLives", _pomoLives},
                            {"currentLevel", _currentLevel},
                            {"unlockedLevel", _unlockedLevel},
                            {"levelStats", _levelStats},
                            {"lastEventLevelUnlocked", _lastEventLevelUnlocked},
                            {"numberOfTries", _numberOfTries}});
}

void GrulokV2Phase2::recover(const rt::Value& data) {
  GrulokV2AbstractState::recover(data);
  _inLevel = data["inLevel"].boolean();
  _hasWon = data["hasWon"].boolean(true);
  _grulokLives = data["grulokLives"].integer();
  _pomoLives = data["pomoLives"].integer();
  _currentLevel = data["currentLevel"].integer(-1);
  _unlockedLevel = data["unlockedLevel"].integer(-1);
  _levelStats = data["levelStats"].isList() ? data["levelStats"].clone() : rt::Value::list();
  _lastEventLevelUnlocked = data["lastEventLevelUnlocked"].integer();
  _numberOfTries = data["numberOfTries"].integer();
}

}  // namespace match
