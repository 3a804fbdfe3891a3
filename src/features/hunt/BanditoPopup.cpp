#include "features/hunt/BanditoPopup.h"

#include "app/StringUtil.h"
#include "app/display/DisplayUtils.h"
#include "assets/Sounds.h"
#include "config/TextManager.h"
#include "ui/layout/LayoutUse.h"
#include "ui/widgets/Countdown.h"

namespace match {

const rt::Class& BanditoPopup::type() {
  using Me = BanditoPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.BanditoPopup", EventPopup::type())
          .fields<&Me::_playOnBtn, &Me::_banditoText, &Me::_timer, &Me::_bandits, &Me::_rewards>();
  return type;
}
RT_CLASS(BanditoPopup)
USES_LAYOUT(BanditoPopup, "WantedBanditoPopupLayout", "chato", "cuchillo", "plomo", "rewards_1", "rewards_6")
USES_LAYOUT(BanditoPopup, "WantedBanditosAreYouSurePopupLayout", "chato", "cuchillo", "plomo", "rewards_1")
USES_LAYOUT(BanditoPopup, "WantedBanditosCaughtPopupLayout", "chato", "cuchillo", "plomo", "rewards_1")
USES_LAYOUT(BanditoPopup, "WantedBanditosEscapedPopupLayout", "chato", "cuchillo", "plomo")

BanditoPopup::BanditoPopup(const Look& look, WantedBanditosEventInstance& hunt, Callback goOn, Callback leave)
    : EventPopup("event_hunt", std::move(leave)),
      _look(look),
      _hunt(&hunt),
      _goOn(std::move(goOn)),
      _taken(hunt.getRewardsArray()) {
  _androidBackButtonEnabled = !isCaught();
}

void BanditoPopup::init(bool refresh) {
  buildEvent(_look.layout, {});
  const TextManager texts;
  const std::string& who = _hunt->currentBandito();
  DisplayUtils::showOnly(*_bandits, who);
  _banditoText->setText(StringUtil::replace(texts.getText(_look.bodyKey), {texts.getText("bandit_" + who)}));
  if (_rewards)
    _prizes = rt::make<RewardSpots>(*_rewards, _taken,
                                    isCaught() ? RewardSpots::Look::WON : RewardSpots::Look::PROMISED,
                                    RewardSpots::Amounts{"+", true});
  if (_timer)
    Countdown::show(
        *_timer, [hunt = _hunt] { return hunt->timeLeft(); }, [this] { onExit(); });
  _playOnBtn->on("triggered", *this, [this](rt::Event&) {
    if (isQuestion()) trackClick("green");
    closePopUp(_goOn);
  });
  EventPopup::init(refresh);
  if (isCaught() && !std::exchange(_isConfettiPlayed, true)) throwConfetti(SCENE_MIDDLE);
}

void BanditoPopup::openSound() {
  Sounds::playSound(isCaught() ? Sounds::SOUND_LEVEL_WIN : Sounds::SOUND_POPUP_OPEN);
}

void BanditoPopup::onExit() {
  if (isQuestion()) trackClick("exit");
  closePopUp(_exitCallback);
}

// Then the level goes on.
void BanditoPopup::nativeBackButtonClosePopup() {
  isQuestion() ? closePopUp(_goOn) : EventPopup::nativeBackButtonClosePopup();
}

// He is told of before anything else goes on.
void BanditoPopup::onOverlay(rt::Event& event) {
  if (_look.name == WANTED.name) EventPopup::onOverlay(event);
}

}  // namespace match
