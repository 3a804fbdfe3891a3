#pragma once

#include "model/level/LevelDef.h"
#include "runtime/controls/Button.h"
#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"

namespace match {

// Tells players once, before a level, that boosters can be free for a while. A tap on it sends it away.
class UnlimitedBoosterTutorial : public BaseUiElement {
 public:
  static constexpr int MIN_LEVEL = 24;
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  // One of the level's boosters is free now, and nobody has told the player yet.
  static bool isDue(const LevelDef& level);

 protected:
  void onCreated() override;

 private:
  rt::Ref<rt::TextField> _tutorialText;
  rt::Ref<rt::Button> _tutorialButton;
};

}  // namespace match
