#pragma once

#include "features/inbox/AbstractMessage.h"
#include "runtime/controls/Button.h"
#include "runtime/controls/List.h"
#include "runtime/stage/Image.h"

namespace match {

class MailPrompt;

// A message in a list: what it brings, what it says, and a button that takes it. One that only asks for
// something has a blue one. The button's "triggered" bubbles; `data` carries the message.
class MailRowItemRenderer : public rt::ListRow {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  const rt::Image& giftPicture() const { return *_giftPicture; }

 protected:
  void onCreated() override;
  void onData() override;
  void onValidate() override;

 private:
  void showPrompt(const MailPrompt& prompt);
  void showGift(const AbstractMessage& message);
  void showSender(const AbstractMessage& message);

  rt::Ref<rt::Image> _giftPicture;
  rt::Ref<rt::TextField> _giftAmount, _bodyText, _promptText, _buttonConnectText;
  rt::Ref<rt::Container> _senderPhoto, _message, _prompt;
  rt::Ref<rt::Button> _button;
  double _width = 0, _height = 0;
};

}  // namespace match
