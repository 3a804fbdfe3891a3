#pragma once

#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"

namespace match {

// What the companion says while the calendar is shown for the first time: a line for each step of
// DailyRewardManager::tutorialNext. Fingers reach what lies below it.
class DailyRewardTutorial : public BaseUiElement {
 public:
  DailyRewardTutorial();
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

 private:
  void onStep(rt::Event& event);

  rt::Ref<rt::DisplayObject> _speaker;
  rt::Ref<rt::TextField> _tutorialText;
  // Says that a tap goes on.
  rt::Ref<rt::DisplayObject> _tutorialArrow;
};

}  // namespace match
