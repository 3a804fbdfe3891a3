#include "features/inbox/MailPopUp.h"

#include "features/Singleton.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& MailPopUp::type() {
  static const rt::Class& type =
      rt::Class::define<MailPopUp>("com.vessoria.match.ui.popup.MailPopUp", BaseGamePopup::type())
          .field<&MailPopUp::_mail>("_mail")
          .field<&MailPopUp::_empty>("_empty")
          .field<&MailPopUp::_list>("_list")
          .field<&MailPopUp::_acceptAllButton>("_acceptAllButton")
          .field<&MailPopUp::_closeButton>("_closeButton");
  return type;
}
RT_CLASS(MailPopUp)
USES_LAYOUT(MailPopUp, "MailPopUpLayout")

void MailPopUp::init(bool refresh) {
  buildLayout("MailPopUpLayout");
  _closeButton->on<&MailPopUp::onExit>("triggered", *this);
  _view = rt::make<InboxView>(InboxView::Parts{_mail, _empty, _list, _acceptAllButton});
  BaseGamePopup::init(refresh);
}

void MailPopUp::onClosed() {
  _view = nullptr;
  Singleton::instance().inboxManager()->updateInbox();
  BaseGamePopup::onClosed();
}

}  // namespace match
