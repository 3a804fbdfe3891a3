#pragma once

#include "runtime/controls/Button.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {

// Asks the player to agree to what the game keeps about them. Nothing but the answer closes it, since a level
// may wait for that.
class PrivacyPolicyPopUp : public BaseGamePopup {
 public:
  PrivacyPolicyPopUp() : BaseGamePopup(false) { _overlayAlpha = 0.55; }
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  // To those who haven't agreed yet.
  static bool popupFlowShow();

  void nativeBackButtonClosePopup() override {}

 protected:
  void init(bool refresh = false) override;
  void onStartGame() override {}
  void onClosePopups() override {}
  void onOverlay(rt::Event&) override {}

 private:
  void onAccept();

  rt::Ref<rt::Button> _acceptBtn, _privacyLink, _termsOfServiceLink, _summaryLink;
};

}  // namespace match
