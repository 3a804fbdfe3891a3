#pragma once

#include "features/account/DeleteAccountBasePopup.h"
#include "runtime/controls/TextInput.h"

namespace match {

// Nobody deletes an account by a slip of the finger: a number has to be copied first.
class DeleteAccountKeyPopup : public DeleteAccountBasePopup {
 public:
  DeleteAccountKeyPopup();
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  void onDelete() override;

 private:
  bool isCopied() const;
  void onChange() { _delete->setEnabled(isCopied()); }

  rt::Ref<rt::TextInput> _textInput;
  rt::Ref<rt::TextField> _description;
};

}  // namespace match
