#pragma once

#include "ui/popup/BaseGamePopup.h"

namespace match {

class SocialManager;

// For those who develop the game (`--login ask`): how is this login to end?
class FBLoginChoicesPopup final : public BaseGamePopup {
 public:
  explicit FBLoginChoicesPopup(SocialManager& social) : _social(social) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 protected:
  void init(bool refresh = false) override;
  // Closed without a choice, the login is cancelled.
  void onExitCallback() override;

 private:
  SocialManager& _social;
};

}  // namespace match
