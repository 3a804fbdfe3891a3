/*
 * Shows four pictures, one after another, each with its text, motions and sounds. The popup flow
 * calls popupFlowShow, which decides whether the popup is due and notes it as seen. The field
 * _step leads everything: showStep draws its picture, sound plays what belongs to it, and onNext
 * moves it on until the popup closes.
 */
#include "features/stars/ScoreRemovalIntroPopup.h"

#include "app/display/DisplayUtils.h"
#include "assets/Sounds.h"
#include "config/GameConfig.h"
#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/map/popups/PopupFlowManagerV2.h"
#include "features/profile/User.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// With the motions of the layout: the bull reaches its star, and a star comes back.
void sound(int step) {
  // One entry for each step. The second is empty because step 1 plays the two sounds of the bull
  // in place of a voice.
  constexpr Sounds::Key VOICES[] = {Sounds::RAVELL_2, {}, Sounds::RAVELL_3, Sounds::RAVELL_1};
  if (step == 1) {
    Sounds::playSound(Sounds::BULL_CHARGE);
    Sounds::playSound(Sounds::BULL_EXPLODE, 1.06);
  } else {
    Sounds::playVO(VOICES[step]);
  }
  if (step == 3) Sounds::playSound(Sounds::SOUND_CREATE_X, 1.5);
}

}  // namespace

const rt::Class& ScoreRemovalIntroPopup::type() {
  using Me = ScoreRemovalIntroPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.ScoreRemovalIntroPopup", BaseGamePopup::type())
          .fields<&Me::_wickwright, &Me::_steps, &Me::_tutorialText, &Me::_nextStep>()
          .operation(PopupFlowManagerV2::FLOW_SHOW, [](const rt::Value::List&) { return popupFlowShow(); });
  return type;
}
RT_CLASS(ScoreRemovalIntroPopup)
USES_LAYOUT(ScoreRemovalIntroPopup, "ScoreRemovalIntroPopup", "step0", "step1", "step2", "step3")

bool ScoreRemovalIntroPopup::popupFlowShow() {
  const Singleton& singleton = Singleton::instance();
  User& user = *singleton.user();
  if (!GameConfig::SCORE_REMOVAL_ENABLED || user.user_stats.scoreRemovalFTUESeen) return false;
  // Noted before the popup is shown, so a player who leaves halfway doesn't get it again.
  user.user_stats.scoreRemovalFTUESeen = true;
  user.syncStats();
  rt::make<ScoreRemovalIntroPopup>()->displayPopUp({}, NoTween);
  return true;
}

void ScoreRemovalIntroPopup::init(bool refresh) {
  buildLayout("ScoreRemovalIntroPopup");
  _nextStep->on<&ScoreRemovalIntroPopup::onNext>("triggered", *this);
  showStep();
  // A refresh builds the layout anew at the same step, without repeating its sound.
  if (!refresh) sound(_step);
  BaseGamePopup::init(refresh);
}

// Nobody skips a picture by tapping twice.
void ScoreRemovalIntroPopup::showStep() {
  _nextStep->setEnabled(false);
  UiKit::tweens().after(1, *_nextStep, [button = _nextStep.get()] { button->setEnabled(true); });
  const std::string name = "step" + std::to_string(_step);
  DisplayUtils::showOnly(*_wickwright, name);
  DisplayUtils::showOnly(*_steps, name);
  // Steps count from 0 and the texts from 1: step 0 shows ftw_ftue_ravell_1, step 3 shows
  // ftw_ftue_ravell_4.
  _tutorialText->setText(TextManager().getText("ftw_ftue_ravell_" + std::to_string(_step + 1)));
  playMotions();
}

void ScoreRemovalIntroPopup::onNext() {
  // The step after the last one, 4, only closes the popup. It must not reach sound, whose table
  // ends at 3.
  if (++_step == STEPS) return closePopUp();
  showStep();
  sound(_step);
}

}  // namespace match
