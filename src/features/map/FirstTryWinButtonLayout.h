#pragma once

#include "features/map/SpecialButtonLayout.h"
#include "runtime/text/TextField.h"

namespace match {

// Marks a level that was won at the first try, on the map and in the popup of the event, which also shows the
// levels that are still to be played, and those that were lost. Nothing is seen until `setState`.
class FirstTryWinButtonLayout : public SpecialButtonLayout {
 public:
  using State = std::string_view;
  static constexpr State JUST_WON = "justWon", BULL = "bull", WON = "won", EVENT_WON = "eventWon",
                         EVENT_JUST_WON = "eventJustWon", EVENT_LOST = "eventLost",
                         EVENT_JUST_LOST = "eventJustLost";
  // Seconds: the sword strikes, then the button comes, and last the sword fades.
  static constexpr double SWORD_ANIMATION_DURATION = 1, SWORD_FADE_DURATION = 0.6, SWORD_FADE_DELAY = 2,
                          BUTTON_FADE_IN_DURATION = 0.6;

  explicit FirstTryWinButtonLayout(bool fxOn = true, State state = WON, int stars = 1, int level = 0);
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void setState();

 protected:
  void onCreated() override;

 private:
  void revealButton();

  const State _state;
  const int _stars, _level;
  rt::Ref<rt::DisplayObject> _bull, _star0, _star1, _star2, _eventLost, _sword, _swordIncomplete;
  rt::Ref<rt::TextField> _levelNumber;
};

}  // namespace match
