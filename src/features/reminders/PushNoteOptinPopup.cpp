#include "features/reminders/PushNoteOptinPopup.h"

#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/reminders/LocalNotificationsManager.h"
#include "features/reminders/PushNoteOptinFlowManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& PushNoteOptinPopup::type() {
  using Me = PushNoteOptinPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.PushNoteOptinPopup", BaseGamePopup::type())
          .fields<&Me::_bodyText, &Me::_confirmButton, &Me::_cancelButton>();
  return type;
}
RT_CLASS(PushNoteOptinPopup)
USES_LAYOUT(PushNoteOptinPopup, "PushNoteOptinPopupLayout")

void PushNoteOptinPopup::init(bool refresh) {
  buildLayout("PushNoteOptinPopupLayout");
  _bodyText->setText(TextManager().getText(_textKey));
  _confirmButton->on<&PushNoteOptinPopup::onConfirm>("triggered", *this);
  _cancelButton->on<&PushNoteOptinPopup::onExit>("triggered", *this);
  BaseGamePopup::init(refresh);
}

void PushNoteOptinPopup::onConfirm() {
  closePopUp([] {
    if (LocalNotificationsManager::maySendTo(*Singleton::instance().user()))
      LocalNotificationsManager::askDevice();
  });
}

void PushNoteOptinPopup::onExit() {
  if (isClosing()) return;
  PushNoteOptinFlowManager& flow = *Singleton::instance().pushNoteOptinFlowManager();
  flow.setDeclineCount(flow.declineCount() + 1);
  closePopUp();
}

}  // namespace match
