#include "features/map/FirstTryWinButtonLayout.h"

#include <algorithm>

#include "assets/Layouts.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& FirstTryWinButtonLayout::type() {
  static const rt::Class& type =
      rt::Class::define<FirstTryWinButtonLayout>("match.FirstTryWinButtonLayout", SpecialButtonLayout::type())
          .fields<&FirstTryWinButtonLayout::_bull, &FirstTryWinButtonLayout::_star0,
                  &FirstTryWinButtonLayout::_star1, &FirstTryWinButtonLayout::_star2,
                  &FirstTryWinButtonLayout::_eventLost, &FirstTryWinButtonLayout::_sword,
                  &FirstTryWinButtonLayout::_swordIncomplete, &FirstTryWinButtonLayout::_levelNumber>();
  return type;
}
RT_CLASS(FirstTryWinButtonLayout)
USES_LAYOUT(FirstTryWinButtonLayout, "FirstTryWinLevelButtonLayout")

FirstTryWinButtonLayout::FirstTryWinButtonLayout(bool fxOn, State state, int stars, int level)
    : SpecialButtonLayout(Layouts::FIRST_TRY_WIN_BUTTON_LAYOUT, fxOn),
      _state(state),
      _stars(stars),
      _level(level) {}

void FirstTryWinButtonLayout::onCreated() {
  SpecialButtonLayout::onCreated();
  _levelNumber->setText(std::to_string(_level));
  showFx(false);
  for (rt::DisplayObject* part :
       {_button.get(), _bull.get(), _star0.get(), _star1.get(), _star2.get(), _eventLost.get(), _sword.get(),
        _swordIncomplete.get(), static_cast<rt::DisplayObject*>(_levelNumber.get())})
    part->setVisible(false);
}

void FirstTryWinButtonLayout::setState() {
  const auto isOneOf = [this](std::initializer_list<State> states) {
    return std::find(states.begin(), states.end(), _state) != states.end();
  };
  const bool isOnMap = isOneOf({WON, JUST_WON});
  setTouchable(isOneOf({BULL, EVENT_JUST_WON, EVENT_JUST_LOST}));
  _star0->setVisible(isOnMap && _stars >= 0);
  _star1->setVisible(isOnMap && _stars > 1);
  _star2->setVisible(isOnMap && _stars > 2);
  _bull->setVisible(_state == BULL);
  _eventLost->setVisible(_state == EVENT_LOST);
  _levelNumber->setVisible(!isOnMap && _state != EVENT_JUST_LOST);
  _button->setVisible(isOneOf({BULL, WON, EVENT_WON, EVENT_JUST_WON}));
  _sword->setVisible(isOneOf({JUST_WON, EVENT_JUST_WON}));
  _swordIncomplete->setVisible(_state == EVENT_WON);
  showFx(isOneOf({WON, EVENT_JUST_WON}));

  constexpr double swordGone = SWORD_ANIMATION_DURATION + SWORD_FADE_DELAY + SWORD_FADE_DURATION;
  rt::Tweens& tweens = UiKit::tweens();
  if (_state == JUST_WON) tweens.after(SWORD_ANIMATION_DURATION, *this, [this] { revealButton(); });
  if (_state == EVENT_JUST_WON) {
    tweens.after(swordGone, *this, [this] {
      _sword->setVisible(false);
      _swordIncomplete->setVisible(true);
    });
  }
}

void FirstTryWinButtonLayout::revealButton() {
  rt::Tweens& tweens = UiKit::tweens();
  _button->setVisible(true);
  _button->setAlpha(0);
  tweens.tween(*_button, BUTTON_FADE_IN_DURATION).to("alpha", 1);
  showFx(true);
  tweens.tween(*_sword, SWORD_FADE_DURATION).delay(SWORD_FADE_DELAY).to("alpha", 0).atEnd("visible", 0);
}

}  // namespace match
