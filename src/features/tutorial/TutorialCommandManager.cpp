/*
 * Lets tutorial steps hold the board, send events and play sounds, and notes finished tutorial
 * levels. The hold lives in two flags: whether the pause is this class's own, and whether a win
 * came during it. pauseGame begins a hold, onWin marks the win, and resumeGame uses the hold up,
 * so that calling it without one changes nothing.
 */
#include "features/tutorial/TutorialCommandManager.h"

#include <algorithm>

#include "app/NotificationType.h"
#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "features/profile/User.h"
#include "model/MatchManager.h"
#include "runtime/core/Log.h"

namespace match {
void TutorialCommandManager::onCreated() {
  _commands.on<&TutorialCommandManager::pauseGame>("pauseGame", *this);
  _commands.on<&TutorialCommandManager::resumeGame>("resumeGame", *this);
  _commands.on<&TutorialCommandManager::onDispatchEvent>("dispatchEvent", *this);
  _commands.on("playSound", *this, [](rt::Event& event) { onPlaySound(GameCommandEvent::paramOf(event)); });
  _bus.on<&TutorialCommandManager::onWin>(NotificationType::BEFORE_COMPLETE_GAME_SLIDER, *this);
  _bus.on<&TutorialCommandManager::onTutorialLevelComplete>(NotificationType::TUTORIAL_LEVEL_COMPLETE, *this);
}

void TutorialCommandManager::pauseGame() {
  // A won level rests already, and that isn't ours to end.
  if (std::exchange(_board.paused, true)) return;
  _holdsBoard = true;
  // resumeGame can return early and leave an old win marked, so each new hold starts without one.
  _isWinUntold = false;
}

void TutorialCommandManager::onWin() {
  _isWinUntold = _holdsBoard && _board.paused;
}

void TutorialCommandManager::resumeGame() {
  // Another level may have begun since.
  if (!std::exchange(_holdsBoard, false) || !_board.paused || !_board.level()) return;
  // Both flags are cleared before anything is sent, so a listener that calls resumeGame again
  // finds no hold and the win is told once.
  if (std::exchange(_isWinUntold, false)) {
    return _bus.dispatchEventWith(
        NotificationType::COMPLETE_GAME, false,
        rt::Value::object({{"levelId", _board.level()->numericId}, {"score", _board.score()}}));
  }
  _board.paused = false;
  _board.resettle();
}

void TutorialCommandManager::onDispatchEvent(rt::Event& event) {
  const rt::Value& param = GameCommandEvent::paramOf(event);
  const std::string& place = param["type"].text();
  const std::string& name = param["name"].text();
  if (place == NOTIFICATION) return _bus.dispatchEventWith(name, false, param["data"]);
  if (place == BOARD) sendToBoard(name);
}

void TutorialCommandManager::sendToBoard(std::string_view event) {
  using Type = BoardEventType;
  constexpr Type ABOUT_A_PIECE[] = {Type::MATCH,        Type::EXPLODE,    Type::MODIFIER_EXPLODE,
                                    Type::COLLECT_GOAL, Type::PLUS_MOVES, Type::FORCE_SHOW_OBJECT_SCORE};
  // An unknown name ends here silently; a known one that needs a piece is logged below.
  const auto type = boardEventOf(event);
  if (!type) return;
  if (std::find(std::begin(ABOUT_A_PIECE), std::end(ABOUT_A_PIECE), *type) != std::end(ABOUT_A_PIECE))
    return rt::logWarning("a tutorial can't send \"", event, "\": it has no piece");
  _board.send(*type);
}

void TutorialCommandManager::onPlaySound(const rt::Value& param) {
  Sounds::playSound(param["name"].text(), param["delay"].number());
}

void TutorialCommandManager::onTutorialLevelComplete(rt::Event& event) {
  const int level = event.data()["level"].integer();
  // The fiesta's map comes first: there the level goes to the user's own list and no op is sent,
  // even with ENABLE_GS on.
  if (_questions.inEpicFiestaMap()) {
    _user.addEpicFiestaTutorialLevel(level);
  } else if (GameConfig::ENABLE_GS) {
    GSUser::syncOp("TutorialLevelCompletedOp", rt::Value::object({{"level", level}}));
  }
}

}  // namespace match
