#include "features/level/QuitWarning.h"

#include "config/GameConfig.h"
#include "controller/GameController.h"
#include "features/Singleton.h"
#include "features/events/LiveFeatures.h"
#include "features/level/popups/QuitPopup.h"
#include "features/stars/StarManager.h"
#include "model/MatchManager.h"

namespace match {
namespace {

constexpr int ALL_STARS = 3, TWO_STARS = 2;

}  // namespace

std::vector<LosableItem> QuitWarning::atStake(Singleton& game) {
  std::vector<LosableItem> items;
  const LevelDef* level = game.gameController()->board().level();
  if (GameConfig::SCORE_REMOVAL_ENABLED && level && !game.starManager()->isWon(*level)) {
    // This try is among them already.
    const int stars = game.starManager()->getStarAmountEarned(game.starManager()->attemptsAt(*level));
    if (stars == ALL_STARS) items.push_back({"ftw", "", ""});
    if (stars == TWO_STARS) items.push_back({"stw", "", ""});
  }
  for (LosableItem& item : game.features().atStake()) items.push_back(std::move(item));
  return items;
}

bool QuitWarning::show(Singleton& game, bool isOutOfMoves, const GameQuestions::Then& leave) {
  // Nobody is there to answer.
  if (game.sessionFlags().soakingAllLevels) return false;
  Board& board = game.gameController()->board();
  const bool isNew = GameConfig::NEW_ARE_YOU_SURE_POPUP, moved = board.rules().moved();
  // There each level costs a life, so the question comes each time.
  if (LevelDef::inGrulok()) return game.questions().offerLastChance(leave);
  if (board.lastChanced) return false;
  // A video may still save the row of wins: that is offered on the map.
  const GameQuestions& questions = game.questions();
  if (isOutOfMoves && questions.isStreakActive() && questions.canSaveStreakByAd()) return false;
  const bool isListed = isNew && !questions.inEpicFiestaMap();
  const std::optional<LastChance> chance = game.features().lastChance(moved);
  // Before the first move only those are asked who lose something that counts from the start.
  const bool isAsked = moved || chance || questions.isPlayingBanditoLevel();
  const std::vector<LosableItem> items = isListed && isAsked ? atStake(game) : std::vector<LosableItem>();
  if (!items.empty()) {
    rt::make<QuitPopup>(QuitPopup::ARE_YOU_SURE, items, leave)->displayPopUp();
  } else if (!questions.offerLastChance(leave)) {
    // A wager is for those who leave by themselves.
    if (!chance || (isOutOfMoves && (isListed || chance->isHard))) return false;
    rt::make<QuitPopup>(*chance, leave)->displayPopUp();
  }
  board.lastChanced = true;
  return true;
}

}  // namespace match
