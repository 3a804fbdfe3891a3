#include "features/screens/UIManager.h"

#include "app/NotificationType.h"
#include "controller/GameController.h"
#include "features/Singleton.h"
#include "features/level/GameMainScreen.h"
#include "features/profile/User.h"
#include "model/level/UserUtil.h"
#include "ui/popup/BaseGamePopup.h"
#include "ui/workbench/StatsDisplay.h"
#include "view/AnimationManager.h"
#include "view/ViewServices.h"

namespace match {

using Type = NotificationType;

void UIManager::init(rt::Container& container) {
  rt::EventDispatcher& bus = _singleton.bus();
  // Where an event does no more than bring another screen.
  const struct {
    Type::Name event;
    void (RootScreen::*show)();
  } ways[] = {
      {Type::START_PREGAME_POPUP, &RootScreen::beforeStartGame},
      {Type::START_GAME, &RootScreen::startGame},
      {Type::OUT_OF_LIFE, &RootScreen::outOfLife},
      {Type::BACK_TO_MAIN_MAP, &RootScreen::showMapScreen},
      {Type::SHOW_OLD_MAP_SCREEN, &RootScreen::showDevMapScreen},
      {Type::SHOW_GRULOK_MAP, &RootScreen::showGrulokSideMap},
      {Type::ENTER_EVENT, &RootScreen::showEpicFiestaSideMap},
      {Type::LEAVE_EVENT, &RootScreen::goBackToMainMap},
      {Type::SHOW_MAIN_MAP, &RootScreen::goBackToMainMap},
      {Type::DROP_POMO, &RootScreen::dropPomo},
  };
  for (const auto& way : ways)
    bus.on(way.event, *this, [this, show = way.show](rt::Event&) { (_rootScreen.get()->*show)(); });
  for (const Type::Name end : {Type::COMPLETE_GAME, Type::BEFORE_FAIL_GAME})
    bus.on<&UIManager::onGameOver>(end, *this);
  bus.on<&UIManager::onExitGame>(Type::EXIT_GAME, *this);
  bus.on<&UIManager::onNextLevel>(Type::NEXT_LEVEL, *this);
  bus.on<&UIManager::onCompleteDismiss>(Type::COMPLETE_DISMISS, *this);
  bus.on<&UIManager::onPauseGame>(Type::PAUSE_GAME, *this);
  bus.on<&UIManager::onResumeGame>(Type::RESUME_GAME, *this);
  _rootScreen = rt::make<RootScreen>(_singleton);
  container.addChild(_rootScreen);
  // The console's line begins at the left.
  if (const BuildConfig& build = _singleton.build(); build.SHOW_STATS)
    StatsDisplay::show(_singleton.engine(), build.CONSOLE_ENABLE ? "right" : "left", "top", 2);
}

void UIManager::onDispose() {
  if (const rt::Ref<RootScreen> root = std::exchange(_rootScreen, nullptr)) root->removeFromParent(true);
  rt::Object::onDispose();
}

std::string_view UIManager::activeScreenID() const {
  return _rootScreen ? _rootScreen->activeScreenID() : std::string_view();
}

void UIManager::invalidate() {
  if (!_rootScreen) return;
  _rootScreen->invalidate();
  if (rt::Control* screen = _rootScreen->activeScreen()) screen->invalidate();
}

std::optional<rt::Point> UIManager::getBoosterLocation(std::string_view booster) const {
  const GameMainScreen* screen = _rootScreen ? _rootScreen->gameScreen() : nullptr;
  return screen ? screen->getBoosterLocation(booster) : std::nullopt;
}

int UIManager::mapEpisode() const {
  const IMapScreen* map = _rootScreen ? _rootScreen->mapScreen() : nullptr;
  return map && activeScreenID() != ScreenID::EPIC_FIESTA_SCREEN ? map->mapEpisode() : 0;
}

void UIManager::onPauseGame() {
  _singleton.engine().pausable.pause();
}

// One call ends all pauses, but not under a popup that still holds the game.
void UIManager::onResumeGame() {
  for (const rt::Ref<rt::DisplayObject>& each : UiKit::instance().popups->popups()) {
    const auto* popup = dynamic_cast<const BaseGamePopup*>(each.get());
    if (popup && popup->pausesGame()) return;
  }
  rt::Tweens& pausable = _singleton.engine().pausable;
  while (pausable.isPaused()) pausable.resume();
}

// The boosters that the player took along have been used in it.
void UIManager::stopLevel() {
  _singleton.gameController()->board().pregameBoosters.clear();
  _singleton.engine().pausable.killAll();
  if (ViewServices* services = _singleton.viewServices()) services->animationManager->reset();
}

// The computer has played a single game: whoever wanted to see it has seen it. The board is still at its end.
void UIManager::onGameOver() {
  const SessionFlagsVO& flags = _singleton.sessionFlags();
  if (!flags.aiMode || flags.playingAllLevels || flags.aiScoreCheckingMode) return;
  _singleton.engine().timers.after(0, *this, [this] {
    stopLevel();
    leaveAiRun();
  });
}

// Back to the tools that have begun it.
void UIManager::leaveAiRun() {
  SessionFlagsVO& flags = _singleton.sessionFlags();
  flags.aiMode = flags.aiManyMode = flags.aiBonusMode = false;
  flags.loadingAllLevels = flags.showingAllLevels = flags.playingAllLevels = false;
  if (!_singleton.questions().leaveLevelTest()) _rootScreen->showDevMapScreen();
}

// Whoever closes the popup before a level says so too, on the map.
void UIManager::onExitGame() {
  if (_rootScreen->gameScreen()) stopLevel();
  const SessionFlagsVO& flags = _singleton.sessionFlags();
  if (flags.soakingAllLevels) return _rootScreen->showMapScreen();
  if (flags.aiMode) return leaveAiRun();
  // After counted games the flag is down already.
  if (_rootScreen->gameScreen() && _singleton.questions().leaveLevelTest()) return;
  GameQuestions& questions = _singleton.questions();
  if (questions.inEpicFiestaMap() && questions.isEpicFiestaRunning())
    return _rootScreen->showEpicFiestaSideMap();
  if (LevelDef::inGrulok() && questions.grulokLives() > 0) return _rootScreen->showGrulokSideMap();
  _singleton.bus().dispatchEventWith(Type::GRULOK_V2_IN_MAP, false, false);
  questions.leaveEpicFiestaMap();
  _rootScreen->showMapScreen();
}

void UIManager::onNextLevel() {
  User& user = *_singleton.user();
  GameQuestions& questions = _singleton.questions();
  const bool inGrulok = LevelDef::inGrulok(), inFiesta = questions.inEpicFiestaMap();
  // There is nothing left to win there: the prize waits on the main map, or time is up.
  if ((inGrulok && questions.grulokLives() <= 0) || (inFiesta && !questions.isEpicFiestaRunning())) {
    if (inGrulok) _singleton.bus().dispatchEventWith(Type::GRULOK_V2_IN_MAP, false, false);
    if (inFiesta) questions.leaveEpicFiestaMap();
    user.restoreLevelSet();
    onExitGame();
    return questions.clearShownPopup();
  }
  if (const int level = questions.nextFirstTryWinLevel()) {
    user.setCurrentLevel(UserUtil::levelNumericToEp(level));
    return _rootScreen->nextLevel();
  }
  // On a map of their own there is still something to win.
  if (!inGrulok && !inFiesta && user.hasWonLastLevel()) {
    onExitGame();
    return questions.raisePopupFlowFlag("EndOfContent");
  }
  user.goOnAfterWin();
  const bool isNewest = user.currentLevelId() >= user.unlockedLevelId();
  const bool goesOn = isNewest || inFiesta || inGrulok;
  if (!goesOn || inGrulok || !questions.skipsMapAfterWin()) onExitGame();
  if (goesOn) _rootScreen->nextLevel();
}

void UIManager::onCompleteDismiss() {
  if (_singleton.user()->hasWonLastLevel()) _singleton.questions().raisePopupFlowFlag("EndOfContent");
}

}  // namespace match
