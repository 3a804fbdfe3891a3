#include "features/panel/SocialPanelMapScrollTab.h"

#include "app/NotificationType.h"
#include "ui/layout/LayoutUse.h"
#include "ui/scroll/ScrollBar.h"

namespace match {

const rt::Class& SocialPanelMapScrollTab::type() {
  static const rt::Class& type =
      rt::Class::define<SocialPanelMapScrollTab>("match.SocialPanelMapScrollTab", SocialPanelTab::type())
          .constructor<std::string, std::string>();
  return type;
}
RT_CLASS(SocialPanelMapScrollTab)
USES_LAYOUT(SocialPanelMapScrollTab, "SocialPanelMapScrollLayout", "scroller")

void SocialPanelMapScrollTab::addSelfToLayout(rt::Container& mainLayout) {
  SocialPanelTab::addSelfToLayout(mainLayout);
  _list->layOver(*_layoutSprite->find("scroller"));
  _list->setHeight(roomHeight() - _list->y());
  _layoutSprite->addChild(_list);
  ScrollBar::join(*_list);
  UiKit::instance().bus.on(NotificationType::CLOSE_QUICK_MAP, *this,
                           [this](rt::Event&) { closeSocialPanel(); });
}

void SocialPanelMapScrollTab::setOpen(bool open) {
  if (open) _list->update();
  SocialPanelTab::setOpen(open);
}

}  // namespace match
