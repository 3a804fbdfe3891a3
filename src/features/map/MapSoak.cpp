#include "features/map/MapSoak.h"

#include "app/NotificationType.h"
#include "controller/ai/GameAIController.h"
#include "features/Singleton.h"
#include "features/profile/User.h"

namespace match {

void MapSoak::goOn(rt::Object& map) {
  constexpr double PAUSE = 5;
  GameAIController::incrementSoakLevels();
  const bool movesOn = GameAIController::shouldMoveOn();
  if (!movesOn) GameAIController::addSoakHistory("Retrying level");
  UiKit::tweens().after(PAUSE, map, movesOn ? &advanceSoakLevel : &prestartSoakLevel);
}

void MapSoak::advanceSoakLevel() {
  GameAIController::wipeSoakLoss();
  User& user = *Singleton::instance().user();
  if (user.nextLevel()) {
    GameAIController::addSoakHistory(rt::join("Next level: ", user.currentLevelId()));
  } else {
    GameAIController::incrementSoakLoop();
    GameAIController::addSoakHistory("Resetting level to 1_1");
    user.setCurrentLevel("1_1");
  }
  UiKit::instance().bus.dispatchEventWith(NotificationType::START_PREGAME_POPUP);
  GameAIController::outputPartialSoakResults();
}

void MapSoak::prestartSoakLevel() {
  UiKit::instance().bus.dispatchEventWith(NotificationType::REQUEST_START_GAME);
}

}  // namespace match
