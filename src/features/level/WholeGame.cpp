#include "features/level/WholeGame.h"

#include "config/GameConfig.h"
#include "config/LocalizationUtil.h"
#include "features/boosters/UserBoostersManager.h"
#include "features/lives/LifeManager.h"
#include "features/stars/StarManager.h"
#include "features/tutorial/TutorialManager.h"

namespace match {
namespace {

constexpr std::string_view BOOSTER = "booster", PREGAME_BOOSTER = "pregame_booster";

}  // namespace

WholeGame::WholeGame(Singleton& singleton)
    : _singleton(singleton), _questions(singleton.questions()), _user(*singleton.user()), _recorder(_user) {
  join(*singleton.lifeManager());
  join(_recorder);
}

void WholeGame::levelLoaded(const LevelDef& level) {
  _user.previousBestScoreLevel = level.id();
  _user.previousBestScore = _user.getLevelScore(level.episode, level.game, level.event);
  _starsAtStake = _singleton.starManager()->starsAtStake(level);
  if (isConsentPending()) _questions.askForConsent();
}

// In the EU no level begins before the player has agreed.
bool WholeGame::isConsentPending() const {
  return _singleton.build().CONSENT_ENABLED && LocalizationUtil::isEULocale() && !_user.seenPrivacyPolicy();
}

bool WholeGame::maySwipe(const GameObject& first, const GameObject& second) const {
  const TutorialManager* tutorials = _singleton.tutorialManager();
  return !tutorials || tutorials->maySwipe(first, second);
}

// The bonus takes its time, and a player who has won may put the phone away.
void WholeGame::bonusStarts(const LevelDef& level, int score, int stars, int movesLeft) {
  MetaGame::bonusStarts(level, score, stars, movesLeft);
  _singleton.saveNow();
}

// The win stands on the disk before anybody celebrates it. Whatever goes wrong here, the level ends.
void WholeGame::unlockNextLevel() {
  // Developers may play a level that they haven't reached.
  const bool isChosen = _user.previousBestScoreLevel == _user.currentLevel();
  rt::Failure::guard("the way to the next level", [&] {
    if (isChosen) _user.unlockAfterWin();
  });
  _singleton.saveNow();
}

rt::Value WholeGame::roundFigures(const LevelDef&, bool, bool won) {
  rt::Value figures = rt::Value::object();
  if (!GameConfig::SCORE_REMOVAL_ENABLED) return figures;
  figures.set("target_stars", _starsAtStake);
  if (!won) return figures;
  figures.set("stars_won", _starsAtStake);
  _singleton.starManager()->trackAddedStars(_starsAtStake);
  return figures;
}

void WholeGame::addBooster(std::string_view type, int amount) {
  _questions.addBooster(BOOSTER, type, amount);
}

void WholeGame::trackBooster(std::string_view id) {
  if (!_questions.isBoosterUnlimited(id)) trackPowerUp("ingame", BOOSTER, id);
}

// One that was given costs nothing. While a booster is free, the profile takes none either.
void WholeGame::usePregameBooster(const rt::Value& booster) {
  const std::string& id = booster["type"].text();
  if (!booster["reward"]) _user.adjustBooster(PREGAME_BOOSTER, id, -1);
  if (!booster["ignoreTrack"]) trackPowerUp("pregame", PREGAME_BOOSTER, id);
}

void WholeGame::trackPowerUp(std::string_view kind, std::string_view type, std::string_view id) {
  const UserBoostersManager* boosters = _singleton.userBoostersManager();
  trackEvent("GAME_POWERUP",
             rt::Value::object({{"type_cd", kind},
                                {"hc_bal", std::to_string(_user.lollipops())},
                                {"item_id", id},
                                {"item_qty", 1},
                                {"item_bal", boosters ? boosters->getBooster(type, id) : 0}}));
}

}  // namespace match
