#include "features/events/views/HalloweenPopup.h"

#include "app/NotificationType.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& HalloweenPopup::type() {
  static const rt::Class& type =
      rt::Class::define<HalloweenPopup>("com.vessoria.match.ui.popup.HalloweenPopup", BaseGamePopup::type())
          .fields<&HalloweenPopup::_greenButton>();
  return type;
}
RT_CLASS(HalloweenPopup)
USES_LAYOUT(HalloweenPopup, "HalloweenPopupLayout")

void HalloweenPopup::init(bool refresh) {
  buildLayout("HalloweenPopupLayout");
  _greenButton->on<&HalloweenPopup::onGreen>("triggered", *this);
  BaseGamePopup::init(refresh);
}

void HalloweenPopup::onGreen() {
  trackClick("green");
  closePopUp();
  _notificationDispatcher.dispatchEventWith(NotificationType::REQUEST_START_GAME);
}

void HalloweenPopup::onExit() {
  trackClick("exit");
  closePopUp();
}

}  // namespace match
