#pragma once

#include <optional>

#include "features/consent/CCPAController.h"
#include "runtime/controls/Button.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {

// A switch for what ads may know. Nothing counts before it is confirmed.
class CCPAPopup : public BaseGamePopup {
 public:
  CCPAPopup();
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;

 private:
  void showChoice();
  void onToggle();
  void onConfirm();
  void onPrivacy();

  CCPAController _controller;
  bool _isSelling;
  rt::Ref<rt::Button> _toggleButton, _confirmButton, _closeButton, _privacyButton;
  rt::Ref<rt::DisplayObject> _toggleOn, _toggleOff;
};

}  // namespace match
