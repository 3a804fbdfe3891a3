#pragma once

#include "ui/BaseUiElement.h"

namespace match {

// The hearts of one side of the duel, those that are left and those that are broken. It shows what it was
// made with; whoever has news makes a new one.
class GrulokV2DamageTracker final : public BaseUiElement {
 public:
  enum class Side : uint8_t { POMO, GRULOK };

  GrulokV2DamageTracker(Side side, int lives) : _side(side), _shownLives(lives) {}
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
  // The last one that is lost breaks before the player's eyes.
  void breakHeart();

 protected:
  void onCreated() override;

 private:
  void setupLives();

  const Side _side;
  const int _shownLives;
  rt::Ref<rt::Container> _lives, _pomoPosition;
};

}  // namespace match
