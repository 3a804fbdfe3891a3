#include "features/pinata/SpecialPinataPopup.h"

#include "app/display/DisplayUtils.h"
#include "assets/Sounds.h"
#include "features/events/views/EventBadge.h"
#include "features/map/BadgeLayoutGroup.h"
#include "features/pinata/PinataPartyEventManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {
namespace {

// In seconds, by the number of rewards from one to five.
constexpr double TIMEOUTS[] = {4.5, 5, 5.5, 6, 6.5}, OTHER_TIMEOUT = 5;

}  // namespace

const rt::Class& SpecialPinataPopup::type() {
  using Me = SpecialPinataPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.SpecialPinataPopup", EventPopup::type())
          .fields<&Me::_pinataContainer, &Me::_rewardsContainer>();
  return type;
}
RT_CLASS(SpecialPinataPopup)
USES_LAYOUT(SpecialPinataPopup, "SpecialPinataPopoutLayout", "generic", "heart", "rewards_1", "rewards_5")

SpecialPinataPopup::SpecialPinataPopup(PinataPartyInstance& event, Callback closed)
    : EventPopup("event_pinata", std::move(closed)),
      _event(&event),
      _won(PinataPartyEventManager::current()->claim(event)) {
  EventBadge::remove(BadgeLayoutGroup::PINATA_PARTY_EVENT_BADGE);
}

void SpecialPinataPopup::init(bool refresh) {
  buildEvent("SpecialPinataPopoutLayout", _event->pinataType);
  DisplayUtils::showOnly(*_pinataContainer, _event->pinataType);
  rt::make<RewardSpots>(*_rewardsContainer, _won, RewardSpots::Look::WON);
  EventPopup::init(refresh);
}

void SpecialPinataPopup::onDisplayPopUpTweenComplete(const Callback& actionCallback) {
  EventPopup::onDisplayPopUpTweenComplete(actionCallback);
  Sounds::playSound(Sounds::SOUND_PINATA_GRANDE_BREAK);
  throwConfetti(SCENE_MIDDLE);
  const size_t count = _won.size();
  const double seconds = count > 0 && count <= std::size(TIMEOUTS) ? TIMEOUTS[count - 1] : OTHER_TIMEOUT;
  UiKit::tweens().after(seconds, *this, [this] { leave(); });
}

void SpecialPinataPopup::onOverlay(rt::Event& event) {
  if (rt::Touch::tapped(event)) leave();
}

}  // namespace match
