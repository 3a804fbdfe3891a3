#pragma once

#include "runtime/controls/Button.h"
#include "ui/UiKit.h"
#include "ui/popup/BaseGamePopup.h"

namespace match {

// Ravell tells in four pictures what the stars of a game without points are about. It comes once, on the map,
// and is read to its end.
class ScoreRemovalIntroPopup : public BaseGamePopup {
 public:
  ScoreRemovalIntroPopup() : BaseGamePopup(false) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  static bool popupFlowShow();

 protected:
  void init(bool refresh = false) override;

 private:
  static constexpr int STEPS = 4;

  void showStep();
  void onNext();

  rt::Ref<rt::Container> _wickwright, _steps;
  rt::Ref<rt::TextField> _tutorialText;
  rt::Ref<rt::Button> _nextStep;
  int _step = 0;
};

}  // namespace match
