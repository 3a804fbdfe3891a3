#pragma once

#include "features/support/SupportConversation.h"
#include "runtime/controls/Button.h"
#include "runtime/controls/ScrollContainer.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {

// A conversation with support: what was said, and a line to write in. It ends when the window closes.
class SupportPopUp : public BaseGamePopup {
 public:
  explicit SupportPopUp(rt::Ref<SupportConversation> conversation) : _conversation(std::move(conversation)) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  void centerPopUp() override;
  void onClosed() override;

 private:
  void showNew();
  void onSend();
  rt::Ref<rt::Container> bubble(const SupportConversation::Message& message) const;

  const rt::Ref<SupportConversation> _conversation;
  rt::Ref<rt::ScrollContainer> _messageList;
  rt::Ref<rt::TextInput> _textInput;
  rt::Ref<rt::Button> _sendButton;
};

}  // namespace match
