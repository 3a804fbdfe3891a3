#include "features/season/SeasonFullPopup.h"

#include <algorithm>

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
