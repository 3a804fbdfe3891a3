#include "features/panel/MapScrollerPopup.h"

#include "app/NotificationType.h"
#include "config/TextManager.h"
#include "ui/layout/LayoutUse.h"
#include "ui/scroll/ScrollBar.h"

namespace match {

const rt::Class& MapScrollerPopup::type() {
  static const rt::Class& type = rt::Class::define<MapScrollerPopup>(
                                     "com.vessoria.match.ui.popup.MapScrollerPopup", BaseGamePopup::type())
                                     .fields<&MapScrollerPopup::_titleText>();
  return type;
}
RT_CLASS(MapScrollerPopup)
USES_LAYOUT(MapScrollerPopup, "MapScrollerLayout", "scroller")

void MapScrollerPopup::init(bool refresh) {
  buildLayout("MapScrollerLayout");
  _titleText->setText(TextManager().getText("quickmap_title"));
  const auto list = rt::make<MapScrollList>();
  list->layOver(*_layoutSprite->find("scroller"));
  _layoutSprite->addChild(list);
  ScrollBar::join(*list);
  list->update();
  _notificationDispatcher.on<&MapScrollerPopup::onExit>(NotificationType::CLOSE_QUICK_MAP, *this);
  BaseGamePopup::init(refresh);
}

}  // namespace match
