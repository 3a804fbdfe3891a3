#include "features/trial/RavellsTrialEventRewardPopup.h"

#include "app/display/DisplayUtils.h"
#include "assets/Sounds.h"
#include "config/TextManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// In seconds, from the moment when the chest is open.
constexpr double POPUP_TIMEOUT = 5;

}  // namespace

const rt::Class& RavellsTrialEventRewardPopup::type() {
  using Me = RavellsTrialEventRewardPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.RavellsTrialEventRewardPopup", EventPopup::type())
          .fields<&Me::_chest, &Me::_chest_idle, &Me::_chest_open, &Me::_rewards, &Me::_body>();
  return type;
}
RT_CLASS(RavellsTrialEventRewardPopup)
USES_LAYOUT(RavellsTrialEventRewardPopup, "RavellsTrialRewardPopup", "silver", "gold", "rewards_1",
            "rewards_6", "partAgain")

void RavellsTrialEventRewardPopup::init(bool refresh) {
  buildEvent("RavellsTrialRewardPopup", {});
  for (const auto& chest : {_chest_idle, _chest_open})
    DisplayUtils::showOnly(*chest, _isGolden ? "gold" : "silver");
  _chest_open->setVisible(_isOpen);
  _chest_idle->setVisible(!_isOpen);
  _rewards->setVisible(_isOpen);
  tellKnownPart({});
  if (_isOpen) showPrizes();
  _chest->on<&RavellsTrialEventRewardPopup::open>("triggered", *this);
  EventPopup::init(refresh);
}

void RavellsTrialEventRewardPopup::showPrizes() {
  _body->setText(TextManager().getText("ftw_chest_yours"));
  _prizes = rt::make<RewardSpots>(*_rewards, _won, RewardSpots::Look::WON, RewardSpots::Amounts{"x ", true});
  tellKnownPart(_won);
}

void RavellsTrialEventRewardPopup::onOverlay(rt::Event& event) {
  if (rt::Touch::tapped(event)) open();
}

// A second touch leaves.
void RavellsTrialEventRewardPopup::open() {
  if (std::exchange(_isOpen, true)) return closePopUp();
  Sounds::playSound(_isGolden ? Sounds::CHEST_OPEN_GOLD : Sounds::CHEST_OPEN);
  _chest_idle->setVisible(false);
  _chest_open->setVisible(true);
  _rewards->setVisible(true);
  showPrizes();
  throwConfetti(SCENE_MIDDLE, true);
  UiKit::tweens().after(POPUP_TIMEOUT, *this, [this] { closePopUp(); });
}

}  // namespace match
