#include "features/season/SeasonPassHelpLayout.h"

#include "features/season/SeasonPassArt.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& SeasonPassHelpLayout::type() {
  using Me = SeasonPassHelpLayout;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.SeasonPassHelpLayout", SeasonPopup::type())
          .fields<&Me::_objectFreeContainer, &Me::_objectSeasonPassContainer, &Me::_okBtn, &Me::_exitBtn>();
  return type;
}
RT_CLASS(SeasonPassHelpLayout)
USES_LAYOUT(SeasonPassHelpLayout, "SeasonPassHelpLayout")

void SeasonPassHelpLayout::init(bool refresh) {
  buildSeason("SeasonPassHelpLayout");
  SeasonPassArt::setSeasonObject(*_objectFreeContainer, "objectFreeName");
  SeasonPassArt::setSeasonObject(*_objectSeasonPassContainer, "objectCompletedName");
  for (const auto& button : {_okBtn, _exitBtn}) button->on<&SeasonPassHelpLayout::onExit>("triggered", *this);
  EventPopup::init(refresh);
}

}  // namespace match
