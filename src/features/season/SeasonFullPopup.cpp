#include "features/season/SeasonFullPopup.h"

#include <algorithm>
#include <utility>

#include "ui/UiKit.h"

namespace match {

const rt::Class& SeasonFullPopup::type() {
  static const rt::Class& type =
      rt::Class::define<SeasonFullPopup>("match.SeasonFullPopup", SeasonPopup::type())
          .fields<&SeasonFullPopup::_evening, &SeasonFullPopup::_counter, &SeasonFullPopup::_ground>();
  return type;
}
RT_CLASS(SeasonFullPopup)

// Its buttons lead on, or none does.
SeasonFullPopup::SeasonFullPopup() {
  _androidBackButtonEnabled = false;
  _overlayAlpha = 1;
}

// The map shows behind it as it leaves, and no black hole.
void SeasonFullPopup::closePopUp(Callback actionCallback, TweenMotion tweenMotion, Callback closedCallback) {
  constexpr double DIM = 0.8;
  rt::DisplayObject* dark = isOpen() ? UiKit::instance().popups->overlayOf(*this) : nullptr;
  if (dark) {
    UiKit::tweens().killTweensOf(*dark);
    dark->setAlpha(std::min(dark->alpha(), DIM));
  }
  SeasonPopup::closePopUp(std::move(actionCallback), std::move(tweenMotion), std::move(closedCallback));
}

void SeasonFullPopup::spread(double width, double above, double below) const {
  for (const rt::Ref<rt::DisplayObject>& across :
       {rt::Ref<rt::DisplayObject>(_evening), rt::Ref<rt::DisplayObject>(_counter), _ground})
    across->setWidth(std::max(width, across->width()));
  _evening->setHeight(_evening->height() + above);
  _evening->setY(_evening->y() - above / 2);
  _ground->setHeight(_ground->height() + above + below);
  _ground->setY(_ground->y() + (below - above) / 2);
}

}  // namespace match
