#pragma once

#include "runtime/controls/Button.h"
#include "runtime/controls/ScrollContainer.h"
#include "runtime/stage/Quad.h"
#include "ui/UiKit.h"

namespace match {

// Asks for the player's age before the title lets them go on. Each wheel has its 0 in the middle and counts
// up to 9 in both directions. It sends "complete" when the age is known.
class AgeGate : public rt::Container {
 public:
  explicit AgeGate(bool isNewBuild) : _isNewBuild(isNewBuild) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // So that the server's messages reach a grown-up.
  static void tellDeviceToken();

  // As the wheels say; 0 while one of them moves.
  int age() const;
  // Fits it to the stage.
  void place();

 protected:
  void onCreated() override;

 private:
  void fill(rt::ScrollContainer& wheel);
  void shade(rt::Event& event);
  void onSettled(rt::Event& event);
  void refresh();
  void onContinue();
  void keep(int age) const;

  const bool _isNewBuild;
  rt::Ref<rt::Container> _layout;
  rt::Ref<rt::ScrollContainer> _tens, _ones;

  // Given by the layout.
  rt::Ref<rt::Quad> _ageGateBackground;
  rt::Ref<rt::DisplayObject> _ageGatePanel, _swipeFinger, _tutorialTextBox, _enterAgeTextLower;
  rt::Ref<rt::Button> _continueAgeButton, _continueAgeButtonGray, _privacyButton, _termButton;
};

}  // namespace match
