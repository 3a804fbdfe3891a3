#include "features/wager/HardWagerPopup.h"

#include <algorithm>

#include "config/TextManager.h"
#include "features/events/views/EyeCatcher.h"
#include "features/level/popups/LevelTheme.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

constexpr size_t MAX_REWARDS_SHOW = 3;
constexpr double SPARKLES_WAIT = 3;  // in seconds

}  // namespace

const rt::Class& HardWagerPopup::type() {
  using Me = HardWagerPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.HardWagerPopup", EventPopup::type())
          .fields<&Me::_greenButton, &Me::_greenText, &Me::_bodyText, &Me::_behindDlgFx, &Me::_rewards,
                  &Me::_claimFx, &Me::_sparkleContainerClaim, &Me::_promptButtonPlace>();
  return type;
}
RT_CLASS(HardWagerPopup)
USES_LAYOUT(HardWagerPopup, "HardWagerPopupLayout", "states", "prompt", "claim", "hard", "rewards_1",
            "rewards_3")

HardWagerPopup::HardWagerPopup(Mode mode, std::vector<RewardDef> won, Callback next)
    : EventPopup("event_wager", {}), _mode(mode), _won(std::move(won)), _next(std::move(next)) {}

void HardWagerPopup::init(bool refresh) {
  const TextManager texts;
  buildEvent("HardWagerPopupLayout", _mode);
  LevelTheme::align(*_layoutSprite, *_behindDlgFx);
  LevelTheme::show(true, {_behindDlgFx.get()});
  LevelTheme::glow(*_behindDlgFx, 1.25);
  if (isWon()) {
    _greenText->setText(texts.getText("hardfirst_reward_button"));
    _bodyText->setText(texts.getText("hardfirst_reward_description"));
    const std::vector<RewardDef> shown(_won.begin(), _won.begin() + std::min(_won.size(), MAX_REWARDS_SHOW));
    _prizes = rt::make<RewardSpots>(*_rewards, shown, RewardSpots::Look::WON);
  } else {
    _greenButton->setY(_promptButtonPlace->y());
  }
  EyeCatcher::glitter(_sparkleContainerClaim.get(), SPARKLES_WAIT,
                      {.size = 20, .xVar = 125, .yVar = 30, .maxParticles = 25});
  EyeCatcher::move(*_greenButton, IdlePulse::BUTTON_BOUNCE);
  _greenButton->on<&HardWagerPopup::onGreen>("triggered", *this);
  _greenButton->setEnabled(!_isClaimed);
  EventPopup::init(refresh);
}

// What was won is the player's already.
void HardWagerPopup::onGreen() {
  if (!isWon()) {
    trackClick("green");
    return closePopUp();
  }
  if (std::exchange(_isClaimed, true)) return;
  _greenButton->setEnabled(false);
  celebrate(*_prizes, *_claimFx, 0.1);
}

// Another level has begun, and this one needs nothing any more.
void HardWagerPopup::onStartGame() {
  _next = {};
  EventPopup::onStartGame();
}

// The end of the game is no answer: the next start asks again.
void HardWagerPopup::onClosed() {
  EventPopup::onClosed();
  if (UiKit::instance().popups->isDisposed()) return;
  if (const Callback next = std::exchange(_next, {})) next();
}

}  // namespace match
