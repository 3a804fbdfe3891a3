/*
 * Puts an announcement before an ad between levels: join answers the game's question by displaying
 * a popup, whose timer ends in onExit, and that hands the stored continuation to closePopUp.
 */
#include "features/ads/InterstitialPromptPopup.h"

#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& InterstitialPromptPopup::type() {
  static const rt::Class& type = rt::Class::define<InterstitialPromptPopup>(
      "com.vessoria.match.ui.popup.InterstitialPromptPopup", BaseGamePopup::type());
  return type;
}
RT_CLASS(InterstitialPromptPopup)
USES_LAYOUT(InterstitialPromptPopup, "InterstitialPromptPopupLayout")

void InterstitialPromptPopup::join(rt::Object& ads, GameQuestions& questions) {
  questions.announceInterstitial.answer(ads, [](double seconds, const GameQuestions::Then& next) {
    rt::make<InterstitialPromptPopup>(seconds, next)->displayPopUp();
    return true;
  });
}

InterstitialPromptPopup::InterstitialPromptPopup(double seconds, Callback next)
    : _seconds(seconds >= 0 ? seconds : POPUP_TIME), _next(std::move(next)) {}

void InterstitialPromptPopup::init(bool refresh) {
  buildLayout("InterstitialPromptPopupLayout");
  BaseGamePopup::init(refresh);
  // A repeated init keeps the timer that already runs, so a refresh doesn't prolong the wait.
  if (!_timer) _timer = UiKit::tweens().after(_seconds, *this, [this] { onExit(); });
}

void InterstitialPromptPopup::onExit() {
  closePopUp(_next);
}

}  // namespace match
