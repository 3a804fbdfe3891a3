#pragma once

#include "features/inbox/InboxView.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {

// The player's inbox as a popup of the map.
class MailPopUp : public BaseGamePopup {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  void onClosed() override;

 private:
  void onConnect();
  void onSend();

  rt::Ref<rt::Container> _mail, _empty;
  rt::Ref<rt::List> _list;
  rt::Ref<rt::DisplayObject> _mailPicture;
  rt::Ref<rt::Button> _acceptAllButton, _connectButton, _inviteAllButton, _closeButton;
  rt::Ref<InboxView> _view;
};

}  // namespace match
