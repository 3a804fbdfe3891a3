#pragma once

#include "runtime/controls/Button.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {

// Pomo waits for the player and asks whether the game may tell when it's time to come back. Only who says yes
// is asked by the device, too.
class PushNoteOptinPopup : public BaseGamePopup {
 public:
  explicit PushNoteOptinPopup(std::string textKey = {}) : _textKey(std::move(textKey)) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  void onExit() override;

 private:
  void onConfirm();

  const std::string _textKey;
  rt::Ref<rt::TextField> _bodyText;
  rt::Ref<rt::Button> _confirmButton, _cancelButton;
};

}  // namespace match
