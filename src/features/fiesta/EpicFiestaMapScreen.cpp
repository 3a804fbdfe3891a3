#include "features/fiesta/EpicFiestaMapScreen.h"

#include "app/NotificationType.h"
#include "features/fiesta/EpicFiestaButton.h"
#include "features/map/BadgeLayoutGroup.h"

namespace match {

const rt::Class& EpicFiestaMapScreen::type() {
  static const rt::Class& type = rt::Class::define<EpicFiestaMapScreen>(
      "com.vessoria.match.ui.EpicFiestaMapScreen", SideMapScreen::type());
  return type;
}
RT_CLASS(EpicFiestaMapScreen)

void EpicFiestaMapScreen::addBadge(BadgeLayoutGroup& column) {
  column.addBadge(rt::make<EpicFiestaButton>(), BadgeLayoutGroup::EPIC_FIESTA_EVENT_BADGE);
}

bool EpicFiestaMapScreen::goBack() {
  _manager.eventOnClicked();
  return true;
}

// On a later turn: this screen is still being built. A level that is offered has gone with the fiesta.
void EpicFiestaMapScreen::leave() {
  _manager.leave();
  UiKit::instance().engine.timers.after(0, *this, [] {
    UiKit::instance().bus.dispatchEventWith(NotificationType::CLOSE_POPUPS);
    UiKit::instance().bus.dispatchEventWith(NotificationType::LEAVE_EVENT);
  });
}

}  // namespace match
