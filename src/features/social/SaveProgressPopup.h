#pragma once

#include "features/social/ConnectToFacebookPopup.h"

namespace match {

// The invitation to join friends on an iPhone, where the player's account there can keep their progress too.
class SaveProgressPopup : public ConnectToFacebookPopup {
 public:
  explicit SaveProgressPopup(bool showLevelPopup = false);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  // Whether it stands in for the plain invitation.
  static bool isWanted();
  // Shows the plain one, also on an iPhone.
  static bool popupFlowShow(const rt::Value& popupData);

 protected:
  void init(bool refresh = false) override;

 private:
  void onAppleLogin();

  rt::Ref<rt::Button> _connectToAppleButton;
};

}  // namespace match
