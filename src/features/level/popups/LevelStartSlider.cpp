/*
 * Shows a banner with a level's goals, a character and a line of text, then starts the level.
 * displayPopUp() wraps the caller's callback so that startLevel() runs ahead of it. startLevel()
 * announces START_GAME_SLIDER_END itself or leaves that to the wager offer. onStartGame() sets
 * _isOvertaken, which silences both onFirstClose() and startLevel(), so a replaced banner starts
 * nothing.
 */
#include "features/level/popups/LevelStartSlider.h"

#include "app/NotificationType.h"
#include "app/display/DisplayUtils.h"
#include "app/display/TextStyle.h"
#include "assets/Fonts.h"
#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "controller/GameController.h"
#include "features/level/panel/ObjectivesDisplay.h"
#include "features/level/popups/LevelTheme.h"
#include "features/profile/User.h"
#include "model/LevelScreen.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& LevelStartSlider::type() {
  using Me = LevelStartSlider;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.LevelStartSlider", BaseGamePopup::type())
          .fields<&Me::_characters, &Me::_bg, &Me::_ribbon, &Me::_behindDlgFx, &Me::_objective,
                  &Me::_textBody>();
  return type;
}
RT_CLASS(LevelStartSlider)
USES_LAYOUT(LevelStartSlider, "LevelStartPopUpSliderLayout", "epicfiesta", "halloween", "ravell", "dravo",
            "solenne", "pomo")
USES_LAYOUT(LevelStartSlider, "LevelStartSliderLayout", "objectivesDisplay_instance_0")

// The board can already be studied.
LevelStartSlider::LevelStartSlider() : _board(_singleton.gameController()->board()) {
  _overlayAlpha = 0.5;
}

void LevelStartSlider::displayPopUp(Callback actionCallback, TweenMotion, Overlay overlay, bool pause) {
  // Only startLevel() heeds _isOvertaken; the caller's callback runs for an overtaken banner too.
  const Callback ended = [this, actionCallback] {
    startLevel();
    if (actionCallback) actionCallback();
  };
  BaseBannerSlider::displayPopUp(ended, TweenInFromLeftThenPemble, std::move(overlay), pause);
}

void LevelStartSlider::init(bool refresh) {
  useLayout("LevelStartSliderLayout");
  const auto goals =
      rt::make<ObjectivesDisplay>(_board, ObjectivesDisplay::NORMAL, ObjectivesDisplay::HORIZONTAL_CENTER, 8);
  place("objectivesDisplay_instance_0", goals);
  buildLayout("LevelStartPopUpSliderLayout");
  LevelTheme::align(*_layoutSprite, *_bg);
  LevelTheme::spanStage(*_bg);
  // Copied after align() has moved the tree's children, so the goals land where _objective finally
  // stands.
  goals->setPosition(_objective->x(), _objective->y());
  goals->setScale(_objective->scale());
  _layoutSprite->addChild(goals);
  if (goals->objectives().empty()) {
    // Nothing is counted: the line has all the room.
    goals->setVisible(false);
    // Halfway between the two: with _objective at 100 and the text at 200, the text goes to 150.
    _textBody->setY((_objective->y() + _textBody->y()) / 2);
    _textBody->setScale(1.1);
  }
  showFriend();
  _textBody->setText(TextManager().getText("playlevel_body_" + Board::getRealGameType(_board.level())));
  const bool isHard = LevelTheme::isHard(_board.level());
  if (isHard) {
    LevelTheme::glow(*_behindDlgFx, 2.5);
    // White letters on the dark band.
    _textBody->setFontName(std::string(Fonts::Headline_Size55_StrokeGray));
    TextStyle::dress(*_textBody);
  }
  LevelTheme::show(isHard, {_bg.get(), _ribbon.get(), _behindDlgFx.get()});
  BaseBannerSlider::init(refresh);
}

void LevelStartSlider::showFriend() {
  // Whoever stands in the panel above the board: "ani_ravell".
  const std::string asking = Board::getCharacter(_board.level(), false);
  // The fiesta map wins over Halloween. Otherwise the name is what follows the first underscore,
  // "ravell" for "ani_ravell"; without an underscore, npos + 1 wraps to 0 and the whole string is
  // taken.
  const std::string name = _questions.inEpicFiestaMap() ? "epicfiesta"
                           : GameConfig::HALLOWEEN_MODE ? "halloween"
                                                        : asking.substr(asking.find('_') + 1);
  DisplayUtils::showOnly(*_characters, name);
  const double place = _characters->x();
  // Starts three widths to the left and slides home: with a place of 300 and a width of 100 it
  // begins at 0.
  _characters->setX(place - 3 * _characters->width());
  UiKit::tweens().tween(*_characters, 1).to("x", place);
}

void LevelStartSlider::centerPopUp() {
  setPosition((LayoutUtils::stageWidth() - _layout->width) / 2,
              (LayoutUtils::stageHeight() - _layout->height) / 2);
}

void LevelStartSlider::openSound() {
  Sounds::playSound(Sounds::SOUND_POPUP_SLIDER_OPEN);
}

void LevelStartSlider::onStartGame() {
  // Set before closing, so that whatever the closing calls already sees it.
  _isOvertaken = true;
  closePopUp();
}

void LevelStartSlider::onFirstClose() {
  if (_isOvertaken) return;
  BaseBannerSlider::onFirstClose();
  _notificationDispatcher.dispatchEventWith(NotificationType::DISPATCH_PREGAME_BONUS);
}

// Who plays a hard level for the first time may bet on it.
void LevelStartSlider::startLevel() {
  if (_isOvertaken) return;
  // Neither this nor accept captures the banner itself, so the wager's answer may come after the
  // banner is gone.
  const auto start = [&bus = _notificationDispatcher] {
    bus.dispatchEventWith(NotificationType::START_GAME_SLIDER_END);
  };
  User& user = *_singleton.user();
  const LevelDef* level = _board.level();
  // isHard() is false for a null level, which keeps level->numericId from being reached without
  // one.
  const bool mayBet = LevelTheme::isHard(level) && GameConfig::HARD_WAGER_ENABLED &&
                      (GameConfig::HARD_WAGER_FORCED || !user.checkHardLevelPlayed(level->numericId));
  // The try is noted only when the bet is accepted, and before the start is announced.
  const auto accept = [start, &user, &board = _board, id = level ? level->numericId : 0] {
    if (board.gms) board.gms->hardModeFirstTry = true;
    user.addHardLevelPlayed(id);
    start();
  };
  // When the offer is taken up by offerHardWager(), start() is left to accept; otherwise the level
  // starts at once.
  if (!mayBet || !_questions.offerHardWager(accept)) start();
}

}  // namespace match
