#include "features/season/SeasonPassEndLayout.h"

#include "assets/Sounds.h"
#include "features/season/SeasonPassArt.h"
#include "ui/layout/LayoutUse.h"

namespace match {

const rt::Class& SeasonPassEndLayout::type() {
  using Me = SeasonPassEndLayout;
  static const rt::Class& type =
      rt::Class::define<Me>("com.vessoria.match.ui.popup.SeasonPassEndLayout", SeasonPopup::type())
          .fields<&Me::_objectContainer, &Me::_okBtn, &Me::_exitBtn>();
  return type;
}
RT_CLASS(SeasonPassEndLayout)
USES_LAYOUT(SeasonPassEndLayout, SeasonPassEndLayout::COMPLETED, "placeholder")
USES_LAYOUT(SeasonPassEndLayout, SeasonPassEndLayout::FAIL, "placeholder")

void SeasonPassEndLayout::init(bool refresh) {
  buildSeason(_kind);
  for (const auto& button : {_okBtn, _exitBtn}) button->on<&SeasonPassEndLayout::onExit>("triggered", *this);
  if (_kind == FAIL) {
    SeasonPassArt::setSeasonObjectFillBar(*_objectContainer);
  } else {
    const bool hasAll = _season.hasBoughtSeasonPass() && _season.isLastRewardClaimed();
    SeasonPassArt::setSeasonObject(*_objectContainer, hasAll ? "objectCompletedName" : "objectFreeName");
  }
  if (!refresh) _manager.sounds().play(Sounds::MORE_COIN_PURCHASED);
  EventPopup::init(refresh);
  if (!refresh && _kind == COMPLETED) throwConfetti(SCENE_MIDDLE);
}

void SeasonPassEndLayout::onClosed() {
  _manager.sounds().giveMusicBack();
  EventPopup::onClosed();
}

}  // namespace match
