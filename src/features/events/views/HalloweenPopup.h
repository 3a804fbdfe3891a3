#pragma once

#include "ui/popup/BaseGamePopup.h"

namespace match {

// Announces the season while the game wears its dress. "popupsConfig" says whether and when.
class HalloweenPopup final : public BaseGamePopup {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  std::string getPopupName() const override { return "HalloweenEventPopup"; }

 protected:
  void init(bool refresh = false) override;
  void onExit() override;

 private:
  void onGreen();

  rt::Ref<rt::Button> _greenButton;
};

}  // namespace match
