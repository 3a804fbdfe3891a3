#pragma once

#include "runtime/controls/Button.h"
#include "runtime/text/TextField.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {

// What the settings button of the map leads to: who made the game, what becomes of one's data, which version
// it is, whether the game may remind the player, and the way to those who help.
class SettingsPopUp : public BaseGamePopup {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;

 private:
  void placePrivacy();
  void onPrivacy(rt::Event& event);
  void placeSwitch();
  void showTick();
  void onCheckToggle();
  void onRed();
  void placeConnect();
  void updateFBButton();
  void showSocialId();
  void onFacebook();
  void onLoginFailed() { closePopUp(); }

  // A login or logout is under way.
  bool _clicked = false;

  // Given by the layout of the button.
  rt::Ref<rt::Button> _connectButton;
  rt::Ref<rt::TextField> _FBButtonText;
};

}  // namespace match
