#include "features/level/popups/LevelFailedElement.h"

#include "config/TextManager.h"
#include "features/Singleton.h"
#include "features/level/panel/ObjectivesDisplay.h"
#include "features/level/popups/LevelFailedPopup.h"
#include "ui/layout/LayoutUse.h"
#include "view/ViewServices.h"

namespace match {

const rt::Class& LevelFailedElement::type() {
  using Me = LevelFailedElement;
  static const rt::Class& type =
      rt::Class::define<Me>("match.LevelFailedElement", LevelPopupElement::type())
          .fields<&Me::_Title, &Me::_BodyText, &Me::_goals, &Me::_FailButtonText, &Me::_levelFailedButton>();
  return type;
}
RT_CLASS(LevelFailedElement)
USES_LAYOUT(LevelFailedElement, "LevelFailedPopUpLayout", "generic_exit")

void LevelFailedElement::init(bool) {
  build("LevelFailedLayout", treeLayout());
  showTitle(*_Title);
  _BodyText->setText(TextManager().getText("levelfailed_body_" + _board.getRealGameTypeFail()));
  const auto goals =
      rt::make<ObjectivesDisplay>(_board, ObjectivesDisplay::OPEN, ObjectivesDisplay::HORIZONTAL_CENTER, 8);
  goals->setPivot(goals->width() / 2, goals->height() / 2);
  _goals->addChild(goals);
  if (LevelFailedPopup::isStreakAtStake())
    _FailButtonText->setText(TextManager().getText("levellimit_title"));
  Singleton::instance().viewServices()->toolkit->bounceDown(*_levelFailedButton);
}

}  // namespace match
