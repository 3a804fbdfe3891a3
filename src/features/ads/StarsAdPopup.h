#pragma once

#include "runtime/controls/Button.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {

// After a won level: one more star for a video. However it ends, the player goes on; where there is no video
// it doesn't come at all.
class StarsAdPopup final : public BaseGamePopup {
 public:
  // False when there is nothing to offer. Otherwise `next` follows.
  static bool offer(std::string_view layoutName, int stars, Callback next);

  StarsAdPopup(std::string_view layoutName, int stars, Callback next);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  std::string getPopupName() const override;

  void nativeBackButtonClosePopup() override { leave(); }

 protected:
  void init(bool refresh = false) override;
  void onExitCallback() override { _next(); }

 private:
  void leave();
  void watch();
  void hold(bool isWaiting);

  const std::string_view _layout;
  const int _earned;
  const Callback _next;
  bool _isWaiting = false;
  rt::Ref<rt::Container> _stars;
  rt::Ref<rt::Button> _watchButton, _closeButton;
};

}  // namespace match
