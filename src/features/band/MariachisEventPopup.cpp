/*
 * Builds the popup that explains the band, writes the number of moves on offer into its text and
 * closes it at a tap on its button.
 */
#include "features/band/MariachisEventPopup.h"

#include "app/StringUtil.h"
#include "config/TextManager.h"
#include "features/band/MariachiEventManager.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& MariachisEventPopup::type() {
  using Me = MariachisEventPopup;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.MariachisEventPopup", EventPopup::type())
          .fields<&Me::_playOnBtn, &Me::_body>();
  return type;
}
RT_CLASS(MariachisEventPopup)
USES_LAYOUT(MariachisEventPopup, "MariachisHelpLayout")

void MariachisEventPopup::init(bool refresh) {
  buildEvent("MariachisHelpLayout", {});
  // Needs the layout built above, which supplies _body. The number comes from the manager, so the
  // text promises the same moves as the offer: 10 unless the event's data names another number.
  _body->setText(StringUtil::replace(TextManager().getText("mariachi_help_body"),
                                     {MariachiEventManager::current()->getRewardMoves()}));
  _playOnBtn->on("triggered", *this, [this](rt::Event&) { closePopUp(); });
  EventPopup::init(refresh);
}

}  // namespace match
