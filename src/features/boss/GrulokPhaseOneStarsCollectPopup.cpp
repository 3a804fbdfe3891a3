#include "features/boss/GrulokPhaseOneStarsCollectPopup.h"

#include "app/NotificationType.h"
#include "features/boss/GrulokV2Button.h"

namespace match {

const rt::Class& GrulokPhaseOneStarsCollectPopup::type() {
  static const rt::Class& type = rt::Class::define<GrulokPhaseOneStarsCollectPopup>(
      "com.vessoria.match.ui.popup.GrulokPhaseOneStarsCollectPopup", FlightPopup::type());
  return type;
}
RT_CLASS(GrulokPhaseOneStarsCollectPopup)

GrulokPhaseOneStarsCollectPopup::GrulokPhaseOneStarsCollectPopup(int count, rt::Point start,
                                                                 GrulokV2Button* badge)
    : FlightPopup(count, "level_complete_star_filled_0", start, badge), _badge(badge) {
  _boss->view().animatingStars = true;
}

void GrulokPhaseOneStarsCollectPopup::onLanded() {
  endFlight();
  if (_badge) _badge->updateProgressAfterAnimation();
  _notificationDispatcher.dispatchEventWith(NotificationType::RESUME_POMO);
}

void GrulokPhaseOneStarsCollectPopup::endFlight() {
  if (_boss) _boss->view().animatingStars = false;
}

// It may never have been shown.
void GrulokPhaseOneStarsCollectPopup::onDispose() {
  endFlight();
  FlightPopup::onDispose();
}

}  // namespace match
