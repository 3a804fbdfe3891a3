/*
 * Passes the start and the end of a level on to the player's record, with the level's index in
 * place of its id. The streak is handled apart from that, on the user: attemptLost() may end it
 * and levelWon() extends it.
 */
#include "features/profile/LevelRecorder.h"

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "model/level/UserUtil.h"

namespace match {
namespace {

// Who has won this one is here to stay.
constexpr std::string_view SIGNUP_LEVEL = "1_14";

int indexOf(const LevelDef& level) {
  return UserUtil::indexFromNumericId(level.numericId);
}

}  // namespace

void LevelRecorder::levelStarts(const LevelDef& level) {
  _record.startLevel(indexOf(level), level.event);
}

void LevelRecorder::bonusStarts(const LevelDef& level, int, int, int) {
  if (level.id() == SIGNUP_LEVEL && !_user.signup_completed()) _record.signupComplete();
}

void LevelRecorder::reportWin(const LevelDef& level, int score, int stars, int movesLeft) {
  _record.winLevel(indexOf(level), level.event, score, stars, movesLeft);
}

void LevelRecorder::reportLoss(const LevelDef& level) {
  // LevelGuest gives no score with a loss, so 0 is recorded.
  _record.loseLevel(indexOf(level), level.event, 0);
}

void LevelRecorder::reportQuit(const LevelDef& level, bool moved) {
  _record.quitLevel(indexOf(level), level.event, moved);
}

void LevelRecorder::attemptLost(const LevelDef&, bool moved) {
  const GameQuestions& questions = _user.services().questions;
  if (!moved || questions.inEpicFiestaMap() || LevelDef::inGrulok()) return;
  // The offer takes the place of the reset, so the streak is not ended here while an ad can still
  // save it.
  if (questions.canSaveStreakByAd()) return questions.offerToSaveStreak();
  _user.resetStreak(true);
}

void LevelRecorder::levelWon(const LevelDef& level, int, int) {
  if (!GameConfig::STREAKS_ENABLED || LevelDef::inGrulok() || level.event != 0) return;
  _user.incrementStreak();
  // Sent after the count has gone up, so listeners that read it find the new value.
  _user.services().bus.dispatchEventWith(NotificationType::INCREMENT_STREAK);
}

}  // namespace match
