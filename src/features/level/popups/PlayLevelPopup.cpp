/*
 * Leads from the map to a level or back again. displayPopUp() notes the level on offer, the play
 * button goes through onBtnClick() to startLevel(), which sends START_GAME, and the exit button
 * clears the chosen boosters and sends the map's events. The same popup serves level after level,
 * so _offered and _playEnabled outlast a single showing.
 */
#include "features/level/popups/PlayLevelPopup.h"

#include "app/NotificationType.h"
#include "config/GameConfig.h"
#include "controller/GameController.h"
#include "features/level/popups/PlayLevelElementNoScore.h"
#include "features/profile/User.h"
#include "features/screens/UIManager.h"
#include "features/start/DeviceVitalsManager.h"
#include "features/tracking/TrackingManager.h"

namespace match {

const rt::Class& PlayLevelPopup::type() {
  static const rt::Class& type =
      rt::Class::define<PlayLevelPopup>("com.vessoria.match.ui.popup.PlayLevelPopup", BaseGamePopup::type());
  return type;
}
RT_CLASS(PlayLevelPopup)

PlayLevelPopup::PlayLevelPopup()
    : BasePopUpWithHighScore(
          {{"generic_exit", [this] { onExitCallback(); }}, {"_playButton", [this] { onBtnClick(); }}}) {}

rt::Ref<INextToHighScore> PlayLevelPopup::makeMainElement() {
  if (_isWithoutScore) return rt::make<PlayLevelElementNoScore>();
  return rt::make<PlayLevelElement>();
}

void PlayLevelPopup::displayPopUp(Callback actionCallback, TweenMotion, Overlay overlay, bool pause) {
  // Noted before the early return, so offerOther() compares with the latest level even when
  // nothing was shown.
  _offered = _singleton.user()->currentLevel();
  // The answer comes later and changes the level; nobody waits for it.
  _questions.askForDTSValues(_offered);
  // When the level may not be seen, the popup stays closed and actionCallback isn't called.
  if (LevelDef::inGrulok() && !maySeeGrulokLevel()) return;
  BasePopUpWithHighScore::displayPopUp(std::move(actionCallback), {}, std::move(overlay), pause);
}

void PlayLevelPopup::offerOther() {
  const std::string level = _singleton.user()->currentLevel();
  // Stores the new level and compares the old one in a single step. The same level again changes
  // nothing, so chosen boosters survive; another one clears them before the refresh.
  if (std::exchange(_offered, level) == level) return;
  _singleton.gameController()->board().pregameBoosters.clear();
  refresh();
}

// Without a life there is nothing left to do on the boss's map.
bool PlayLevelPopup::maySeeGrulokLevel() {
  // With lives left, the level is shown unless it has been played. Without any, the two events
  // lead to the main map and the answer is no.
  if (_questions.grulokPetLives() > 0) return !_questions.isGrulokLevelPlayed();
  _notificationDispatcher.dispatchEventWith(NotificationType::GRULOK_V2_IN_MAP, false, false);
  _notificationDispatcher.dispatchEventWith(NotificationType::SHOW_MAIN_MAP);
  return false;
}

void PlayLevelPopup::onDisplayPopUpTweenComplete(const Callback& actionCallback) {
  BasePopUpWithHighScore::onDisplayPopUpTweenComplete(actionCallback);
  // A soak run has nobody to tap, so the popup presses its own play button.
  if (_singleton.sessionFlags().soakingAllLevels)
    _singleton.engine().plain.after(1, *this, [this] { onBtnClick(); });
  _notificationDispatcher.dispatchEventWith(NotificationType::PLAY_LEVEL_POPUP_DISPLAY_COMPLETE);
}

bool PlayLevelPopup::isEnabled(std::string_view button) const {
  return _playEnabled || button != "_playButton";
}

void PlayLevelPopup::onBtnClick() {
  // Checked here as well as in isEnabled(), since the soak timer and outside callers come without
  // a tap.
  if (!_playEnabled) return;
  // An open popup closes first and the level starts from the closing callback; otherwise it starts
  // at once.
  if (isOpen()) return closePopUp([this] { startLevel(); });
  startLevel();
}

void PlayLevelPopup::startLevel() {
  DeviceVitalsManager& vitals = _singleton.deviceVitalsManager();
  // The frames measured so far belong to the time before the level. They are read out before
  // tracking begins anew, and their average tunes the map's graphics on Amazon and Google builds.
  const DeviceVitalsManager::Frames frames = vitals.endFPSTracking();
  if (GameConfig::VENDOR == VendorFlag::AMAZON || GameConfig::VENDOR == VendorFlag::GOOGLE)
    vitals.adjustGraphicSettings(frames.average, GameConfig::GRAPHIC_SETTING_MAP);
  vitals.beginFPSTracking();
  vitals.beginMemoryTracking();
  _singleton.tracking().startTimespanTrack(TrackingManager::FIRSTSCENE_GAMESCENE);
  _notificationDispatcher.dispatchEventWith(NotificationType::START_GAME);
}

void PlayLevelPopup::onExitCallback() {
  // Leaving a level test or a soak run ends here, with the boosters untouched and no events sent.
  if (_questions.leaveLevelTest() || _singleton.sessionFlags().soakingAllLevels) return;
  _singleton.gameController()->board().pregameBoosters.clear();
  // On the tab screen the boosters are cleared, but the map's events are not sent.
  if (_singleton.uiManager()->activeScreenID() == ScreenID::TAB_SCREEN) return;
  for (const NotificationType::Name event :
       {NotificationType::EXIT_GAME, NotificationType::MAP_ACTIVATED, NotificationType::BALLOON_STOPPED})
    _notificationDispatcher.dispatchEventWith(event);
}

void PlayLevelPopup::onClosed() {
  BasePopUpWithHighScore::onClosed();
  // Sent after the base class has done its own part of the closing.
  _notificationDispatcher.dispatchEventWith(NotificationType::CLOSE_PLAY_POPUP);
}

}  // namespace match
