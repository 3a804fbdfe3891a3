#include "features/fiesta/EpicFiestaPopup.h"

#include "app/NotificationType.h"
#include "config/TextManager.h"
#include "features/fiesta/EpicFiestaProgress.h"
#include "ui/layout/LayoutUse.h"
#include "ui/widgets/Countdown.h"

namespace match {
namespace {

struct Words {
  const char *header, *body, *green;
};

Words wordsOf(EpicFiestaPopup::State state) {
  if (state == EpicFiestaPopup::EVENT_ON) return {"epic_fiesta_title", "epic_fiesta_body", "play"};
  if (state == EpicFiestaPopup::CLAIM_REWARDS)
    return {"dynamic_title_success", "epic_collected_body", "claim"};
  if (state == EpicFiestaPopup::QUIT) return {"epic_quit_header", "epic_quit_body", "keep_playing"};
  return {"epic_fail_header", "epic_fail_body", "try_again"};
}

}  // namespace

const rt::Class& EpicFiestaPopup::type() {
  using Me = EpicFiestaPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.EpicFiestaPopup", EventPopup::type())
          .fields<&Me::_greenButton, &Me::_redButton, &Me::_greenText, &Me::_epicHeader, &Me::_epicBody,
                  &Me::_epicTimer, &Me::_epicTimerText, &Me::_progressCenter, &Me::_rewards, &Me::_claimFx>();
  return type;
}
RT_CLASS(EpicFiestaPopup)
USES_LAYOUT(EpicFiestaPopup, "EpicFiestaLayout", "states", "EVENT_START", "EVENT_FINISHED", "rewards_1",
            "rewards_6", "rew_0", "partAgain")
USES_LAYOUT(EpicFiestaPopup, "EpicFiestaQuitLayout", "states", "EVENT_QUIT", "EVENT_FAILED", "rewards_1",
            "rewards_6", "rew_0")

EpicFiestaPopup::EpicFiestaPopup(State state, EpicFiestaEventInstance& event, Callback greenCallback,
                                 Callback redCallback, Callback exitCallback)
    : EventPopup("epic_fiesta_elements", std::move(exitCallback)),
      _state(state),
      _event(&event),
      _greenCallback(std::move(greenCallback)),
      _redCallback(std::move(redCallback)),
      _promised(state == CLAIM_REWARDS ? event.drawRewards() : event.getRewardsArray()),
      _levelCount(event.levelCount()),
      _currentLevel(event.currentLevel()) {
  _androidBackButtonEnabled = !isWon();
}

void EpicFiestaPopup::init(bool refresh) {
  const TextManager texts;
  buildEvent(isLost() ? "EpicFiestaQuitLayout" : "EpicFiestaLayout", _state);
  const Words words = wordsOf(_state);
  _epicHeader->setText(texts.getText(words.header));
  _epicBody->setText(texts.getText(words.body));
  _greenText->setText(texts.getText(words.green));
  _greenButton->on<&EpicFiestaPopup::onGreen>("triggered", *this);
  _greenButton->setEnabled(!_isClaimed);
  if (_redButton) _redButton->on<&EpicFiestaPopup::onRed>("triggered", *this);
  _exitButton->setVisible(!isWon());
  showRewards();
  // Where there is no row of levels, the words have its room; and where there is one answer, its button
  // stands in the middle.
  if (_state == EVENT_ON)
    _epicBody->setY(_epicBody->y() + 32);
  else
    _progressCenter->addChild(rt::make<EpicFiestaProgress>(_levelCount, _currentLevel, isWon()));
  if (_state == FAIL) _greenButton->setX(_greenButton->x() - 114);
  if (_epicTimer) _epicTimer->setVisible(!isWon());
  if (_state == EVENT_ON)
    Countdown::show(
        *_epicTimerText, [event = _event] { return event->timeLeft(); }, [this] { closePopUp(); });
  EventPopup::init(refresh);
  if (!isLost() && !std::exchange(_isConfettiPlayed, true)) throwConfetti(SCENE_MIDDLE);
}

void EpicFiestaPopup::showRewards() {
  using Look = RewardSpots::Look;
  _prizes = rt::make<RewardSpots>(*_rewards, _promised,
                                  isLost()  ? Look::LOST
                                  : isWon() ? Look::WON
                                            : Look::PROMISED);
  tellKnownPart(isWon() ? _promised : std::vector<RewardDef>(), _isClaimed);
}

// Nobody misses a prize by a touch beside it, or stays in a level that is lost.
void EpicFiestaPopup::onOverlay(rt::Event& event) {
  if (!isWon() && _state != FAIL) EventPopup::onOverlay(event);
}

void EpicFiestaPopup::onRed() {
  trackClick("red");
  closePopUp(_redCallback);
}

void EpicFiestaPopup::onGreen() {
  if (!isWon()) {
    trackClick("green");
    _dispatchClosePopup = _state == FAIL;
    return closePopUp({}, {}, _greenCallback);
  }
  // It's the player's from here on, however this ends.
  if (std::exchange(_isClaimed, true)) return;
  _dispatchClosePopup = true;
  _greenButton->setEnabled(false);
  _event->claimRewards();
  celebrate(*_prizes, *_claimFx);
}

void EpicFiestaPopup::onClosed() {
  if (_dispatchClosePopup) EventPopup::onClosed();
  if (_isClaimed) _greenCallback();
}

}  // namespace match
