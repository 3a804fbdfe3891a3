#include "features/level/popups/LevelFailedPopup.h"

#include "app/NotificationType.h"
#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "controller/GameController.h"
#include "features/level/popups/LevelFailedNoScoreElement.h"
#include "features/profile/User.h"
#include "model/MatchManager.h"
#include "runtime/core/Log.h"

namespace match {

const rt::Class& LevelFailedPopup::type() {
  static const rt::Class& type = rt::Class::define<LevelFailedPopup>(
      "com.vessoria.match.ui.popup.LevelFailedPopup", BaseGamePopup::type());
  return type;
}
RT_CLASS(LevelFailedPopup)

LevelFailedPopup::LevelFailedPopup()
    : BasePopUpWithHighScore(
          {{"generic_exit", [this] { handleExit(); }}, {"_levelFailedButton", [this] { onBtnClick(); }}}) {}

bool LevelFailedPopup::isStreakAtStake() {
  const GameQuestions& questions = Singleton::instance().questions();
  return GameConfig::STREAKS_ENABLED && !questions.isLevelTest() && questions.isStreakEventActive() &&
         questions.isStreakActive();
}

rt::Ref<INextToHighScore> LevelFailedPopup::makeMainElement() {
  if (_isWithoutScore) return rt::make<LevelFailedNoScoreElement>();
  return rt::make<LevelFailedElement>();
}

void LevelFailedPopup::openSound() {
  Sounds::playSound(Sounds::SOUND_POPUP_LEVEL_FAILED);
}

void LevelFailedPopup::onDisplayPopUpTweenComplete(const Callback& actionCallback) {
  BasePopUpWithHighScore::onDisplayPopUpTweenComplete(actionCallback);
  if (_singleton.sessionFlags().soakingAllLevels)
    _singleton.engine().plain.after(0.5, *this, [this] { closePopUp(); });
}

void LevelFailedPopup::onBtnClick() {
  if (isStreakAtStake()) return handleExit();
  _notificationDispatcher.dispatchEventWith(NotificationType::REPLAY_GAME);
}

void LevelFailedPopup::handleExit() {
  User& user = *_singleton.user();
  if (LevelDef::inGrulok()) user.levelUpLevel.clear();
  if (_questions.leaveLevelTest()) return;
  if (LevelDef::inGrulok()) return leaveGrulokLevel();
  const int fails =
      user.getLevelFails(user.currentEpisode(), user.currentGame(), _questions.epicFiestaMapEvent());
  _questions.registerCrmTrigger(rt::join("failed_level_", fails));
  _questions.startTimespanTrack("GameScene_FirstScene");
  _notificationDispatcher.dispatchEventWith(NotificationType::EXIT_GAME);
}

// Without a life there is nothing left to do on the boss's map.
void LevelFailedPopup::leaveGrulokLevel() {
  const bool hasQuit = _singleton.gameController()->board().rules().levelQuited;
  _notificationDispatcher.dispatchEventWith(NotificationType::GRULOK_V2_TRACK_EVENT, false,
                                            hasQuit ? "onPhaseTwoLevelExit" : "onPhaseTwoLevelFailed");
  if (_questions.grulokPetLives() <= 0)
    return _notificationDispatcher.dispatchEventWith(NotificationType::SHOW_MAIN_MAP);
  _notificationDispatcher.dispatchEventWith(NotificationType::GRULOK_V2_IN_MAP, false, true);
  _notificationDispatcher.dispatchEventWith(NotificationType::SHOW_GRULOK_MAP);
}

}  // namespace match
