#include "features/inbox/MailPopUp.h"

#include "features/Singleton.h"
#include "features/inbox/MailPrompt.h"
#include "features/social/SocialManager.h"
#include "features/tracking/TrackingManager.h"
#include "ui/layout/LayoutUse.h"
#include "ui/scroll/ScrollBar.h"

namespace match {
namespace {

constexpr std::string_view POPUP_LAYOUT = "MailPopUpLayout";

}  // namespace

const rt::Class& MailPopUp::type() {
  static const rt::Class& type =
      rt::Class::define<MailPopUp>("com.vessoria.match.ui.popup.MailPopUp", BaseGamePopup::type())
          .fields<&MailPopUp::_mail, &MailPopUp::_empty, &MailPopUp::_list, &MailPopUp::_mailPicture,
                  &MailPopUp::_acceptAllButton, &MailPopUp::_connectButton, &MailPopUp::_inviteAllButton,
                  &MailPopUp::_closeButton>();
  return type;
}
RT_CLASS(MailPopUp)
USES_LAYOUT(MailPopUp, POPUP_LAYOUT)

void MailPopUp::init(bool refresh) {
  buildLayout(POPUP_LAYOUT);
  ScrollBar::join(*_list);
  _closeButton->on<&MailPopUp::onExit>("triggered", *this);
  _connectButton->on<&MailPopUp::onConnect>("triggered", *this);
  _inviteAllButton->on<&MailPopUp::onSend>("triggered", *this);
  _view = rt::make<InboxView>(InboxView::Parts{.mail = _mail,
                                               .empty = _empty,
                                               .list = _list,
                                               .acceptAll = _acceptAllButton,
                                               .connect = _connectButton,
                                               .picture = _mailPicture,
                                               .invite = _inviteAllButton});
  BaseGamePopup::init(refresh);
}

// A message of the login is seen alone.
void MailPopUp::onConnect() {
  if (isClosing()) return;
  Singleton::instance().questions().trackEvent(
      TrackingManager::SOCIAL_CLICK, rt::Value::object({{TrackingManager::SOCIAL_REF, POPUP_LAYOUT}}));
  closePopUp([] { SocialManager::current()->login({.source = std::string(POPUP_LAYOUT)}); });
}

void MailPopUp::onSend() {
  closePopUp([] { rt::make<MailPrompt>(MailPrompt::FB_INVITE_FRIEND)->accept(); });
}

void MailPopUp::onClosed() {
  _view = nullptr;
  Singleton::instance().inboxManager()->updateInbox();
  BaseGamePopup::onClosed();
}

}  // namespace match
