#include "features/competitions/PVPCollectionEventRankChangePopup.h"

#include "assets/Sounds.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& PVPCollectionEventRankChangePopup::type() {
  using Me = PVPCollectionEventRankChangePopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.PVPCollectionEventRankChangePopup",
                            EventPopup::type())
          .field<&Me::_rankBadge>("_rankBadge")
          .field<&Me::_confetti>("_confetti")
          .field<&Me::_greenButton>("_greenButton");
  return type;
}
RT_CLASS(PVPCollectionEventRankChangePopup)
USES_LAYOUT(PVPCollectionEventRankChangePopup, "PVPCollectionEventRankChangePopupLayout")

void PVPCollectionEventRankChangePopup::init(bool refresh) {
  const UIBuilder::Loaded built = buildLayout("PVPCollectionEventRankChangePopupLayout");
  UiKit::instance().uiBuilder().tweenBuilder()->start(*_layoutSprite, built.params);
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
