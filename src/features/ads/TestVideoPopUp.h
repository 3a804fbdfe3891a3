#pragma once

#include "runtime/controls/Button.h"
#include "ui/popup/BaseGamePopup.h"
#include "ui/widgets/LoaderMeter.h"

namespace match {

class TestAdService;

// Stands for a video where there is none: a dark screen with a bar that fills, and a cross for those who
// don't want to wait.
class TestVideoPopUp : public BaseGamePopup {
 public:
  explicit TestVideoPopUp(TestAdService& service);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  // From now on it covers the game whenever a video is open.
  static void join(TestAdService& service);

  void nativeBackButtonClosePopup() override;

 protected:
  void init(bool refresh = false) override;
  void openSound() override {}
  void onExitCallback() override;

 private:
  TestAdService& _service;
  rt::Ref<LoaderMeter> _bar;
  rt::Ref<rt::Button> _leaveButton;
};

}  // namespace match
