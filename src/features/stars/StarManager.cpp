/*
 * Works out how many stars a level brings from the attempts it took, and keeps the player's total.
 * The numbers come from the record of the level and from two thresholds that init reads from the
 * config. Other features reach it through the questions for stars, which the constructor answers.
 * Stars that are added go to the profile first, and the total here follows it. Beside this, init
 * waits for the moments of three lessons, offers each while it can still matter, and remembers
 * those that were ended.
 */
#include "features/stars/StarManager.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "config/ModelManager.h"
#include "features/tracking/TrackingManager.h"
#include "model/level/UserUtil.h"

namespace match {

// One of the tutorial's: when it may begin, and what it sends at its end.
struct StarManager::Lesson {
  // The first is sent with TUTORIAL_EVENT to name the lesson. The second is its key in the saved
  // state, so a changed one would make players lose what they have learned.
  const char *id, *savedAs;
  NotificationType::Name moment, end;
  // Played for the mark that a win leaves on a level, or for its absence, the next attempt is the second.
  bool isMarked;
};

// The place in this list is also the place in _hasLearned.
const std::array<StarManager::Lesson, 3> StarManager::LESSONS = {{
    {"SCORE_REMOVAL_STEP_1", "_shownStepOneTutorial", NotificationType::PLAY_LEVEL_POPUP_DISPLAY_COMPLETE,
     NotificationType::TUTORIAL_SCORE_REMOVAL_PRE_GAME_END, true},
    {"SCORE_REMOVAL_STEP_2", "_shownStepTwoTutorial", NotificationType::PRE_FAIL_POPUP,
     NotificationType::TUTORIAL_SCORE_REMOVAL_PLUS_MOVES_END, false},
    {"SCORE_REMOVAL_STEP_3", "_shownStepThreeTutorial", NotificationType::COMPLETE_GAME_POPUP_SHOW,
     NotificationType::TUTORIAL_SCORE_REMOVAL_POST_GAME_END, false},
}};

StarManager::StarManager(Services services, gs::Persistence* persistence)
    : _services(std::move(services)), _persistence(persistence) {
  _services.questions.starsForAttempts.answer(*this,
                                              [this](int attempts) { return getStarAmountEarned(attempts); });
  _services.questions.addStars.answer(*this, [this](int amount) { addStars(amount); });
  if (_persistence) _persistence->registerSource(*this);
}

void StarManager::init() {
  int& known = _services.user.user_stats.starAmount;
  // The larger count wins: with 10 in the profile and 12 kept here, the profile goes on with 12.
  if (_services.isOnline()) known = std::max(known, _totalAmountOfStars);
  const rt::Value config = ModelManager::instance().data(ModelManager::SCORE_REMOVAL_CONFIG);
  _threeStarsThreshold = config["threeStarsThreshold"].integer();
  _twoStarsThreshold = config["twoStarsThreshold"].integer();
  // The thresholds are read before this, since getStarAmountEarned answers whether the feature is
  // on or not.
  if (!GameConfig::SCORE_REMOVAL_ENABLED) return;
  for (size_t i = 0; i < LESSONS.size(); ++i) {
    if (_hasLearned[i]) continue;
    _services.bus.on(LESSONS[i].moment, *this, [this, i](rt::Event&) { offer(i); });
    _services.bus.on(LESSONS[i].end, *this, [this, i](rt::Event&) { endLesson(i); });
  }
}

int StarManager::getStarAmountEarned(int attempts) const {
  // With the thresholds 1 and 2, the first attempt brings 3 stars, the second 2 and every later
  // one 1. A win never brings none.
  return attempts <= _threeStarsThreshold ? 3 : attempts <= _twoStarsThreshold ? 2 : 1;
}

rt::Value StarManager::recordOf(const LevelDef& level) const {
  return _services.user.services().record.getLevelData(UserUtil::indexFromNumericId(level.numericId),
                                                       level.event, level.game);
}

int StarManager::attemptsAt(const LevelDef& level) const {
  const rt::Value record = recordOf(level);
  // A record without this mark was played for points, so its attempts are left out.
  return record["scoreRemovalOn"].isAbsent() ? 0 : record["attempts"].integer();
}

bool StarManager::isWon(const LevelDef& level) const {
  return recordOf(level)["wins"].integer() > 0;
}

int StarManager::starsWonAt(const LevelDef& level) const {
  const rt::Value record = recordOf(level);
  return record["scoreRemovalOn"].isAbsent() ? 0 : record["stars"].integer();
}

int StarManager::starsAtStake(const LevelDef& level) const {
  // A level not yet won counts the attempt to come: after one lost attempt it's the second, for 2
  // stars with the thresholds 1 and 2. For a won level the recorded attempts already include the
  // win.
  return getStarAmountEarned(attemptsAt(level) + (isWon(level) ? 0 : 1));
}

// The profile's count is the one that goes on: it may know of stars from another device.
void StarManager::addStars(int amount) {
  _levelAmountOfStars = amount;
  // The profile is raised first and its new count is taken over: with 10 there and 8 here, 3 more
  // make 13 in both.
  _totalAmountOfStars = _services.user.user_stats.starAmount += amount;
  _services.user.syncStats();
  if (_persistence) _persistence->persist(*this);
}

// Reports the total as it stands, so the balance includes the amount only when addStars ran
// before.
void StarManager::trackAddedStars(int amount) const {
  _services.questions.trackEvent(
      TrackingManager::GAME_BONUS,
      rt::Value::object({{"item_id", "stars"}, {"amount", amount}, {"stars_bal", _totalAmountOfStars}}));
}

void StarManager::offer(size_t lesson) const {
  // Asked again here because the listener stays on after the lesson has ended, and a recovered
  // state may have come after init.
  if (_hasLearned[lesson]) return;
  User& user = _services.user;
  const GSUser& record = user.services().record;
  const int level = UserUtil::indexFromNumericId(user.currentLevelId());
  const int event = _services.questions.epicFiestaMapEvent(), game = user.currentGame();
  const bool isSecond = record.getScoreRemovalOnLevel(level, event, game) == LESSONS[lesson].isMarked;
  // When the mark fits the lesson, one attempt is taken as made, whatever the record says.
  // Otherwise the record counts: after 2 attempts the next is the third, which brings one star
  // with the thresholds 1 and 2, and no lesson is offered.
  const int attempts = isSecond ? 1 : record.getAttemptsForLevel(level, event, game);
  // Who has one star left to win has nothing to lose.
  if (getStarAmountEarned(attempts + 1) < 2) return;
  _services.bus.dispatchEventWith(NotificationType::TUTORIAL_EVENT, false, LESSONS[lesson].id);
}

void StarManager::endLesson(size_t lesson) {
  // Only the end of a lesson counts as learned. One that was offered but broken off can be offered
  // again.
  _hasLearned[lesson] = true;
  if (_persistence) _persistence->persist(*this);
}

rt::Value StarManager::persist(std::string_view) {
  rt::Value kept = rt::Value::object({{"totalAmountOfStars", _totalAmountOfStars}});
  for (size_t i = 0; i < LESSONS.size(); ++i) kept.set(LESSONS[i].savedAs, bool(_hasLearned[i]));
  return kept;
}

void StarManager::recover(std::string_view, uint32_t, const rt::Value& blob) {
  // A value missing from the saved state leaves the present one as it is, here and for each lesson
  // below.
  _totalAmountOfStars = blob["totalAmountOfStars"].integer(_totalAmountOfStars);
  for (size_t i = 0; i < LESSONS.size(); ++i) {
    if (blob.has(LESSONS[i].savedAs)) _hasLearned[i] = blob[LESSONS[i].savedAs].boolean();
  }
}

}  // namespace match
