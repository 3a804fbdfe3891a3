#include "features/competitions/PVPCollectionEventRankChangePopup.h"

#include <algorithm>

#include "assets/Sounds.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& PVPCollectionEventRankChangePopup::type() {
  using Me = PVPCollectionEventRankChangePopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.PVPCollectionEventRankChangePopup",
                            EventPopup::type())
          .fields<&Me::_oldBadge, &Me::_rankBadge, &Me::_confetti, &Me::_greenButton>();
  return type;
}
RT_CLASS(PVPCollectionEventRankChangePopup)
USES_LAYOUT(PVPCollectionEventRankChangePopup, "PVPCollectionEventRankChangePopupLayout")

void PVPCollectionEventRankChangePopup::init(bool refresh) {
  buildLayout("PVPCollectionEventRankChangePopupLayout");
  // Who turns the screen has seen it go.
  const int before = refresh ? _rank : std::max(_rank - 1, 1);
  _oldBadge->setTexture(_assetManager.getTexture(rt::join("rank_badge_", before)));
  _rankBadge->setTexture(_assetManager.getTexture(rt::join("rank_badge_", _rank)));
  _greenButton->on("triggered", *this, [this](rt::Event&) {
    trackClick("green");
    closePopUp();
  });
  EventPopup::init(refresh);
  if (!std::exchange(_isConfettiThrown, true)) throwConfetti({_confetti->x(), _confetti->y()});
}

void PVPCollectionEventRankChangePopup::openSound() {
  Sounds::playSound(Sounds::SOUND_LEVEL_WIN);
}

}  // namespace match
