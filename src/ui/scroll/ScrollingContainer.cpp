/*
 * Fills a list with rows, given ready or made by a factory from their names, and notes the scroll
 * position at which a touch begins.
 */
#include "ui/scroll/ScrollingContainer.h"

#include "runtime/core/Numbers.h"

namespace match {

const rt::Class& ScrollingContainer::type() {
  static const rt::Class& type = rt::Class::define<ScrollingContainer>(
      "com.vessoria.match.ui.Scrolling.ScrollingContainer", rt::ScrollContainer::type());
  return type;
}
RT_CLASS(ScrollingContainer)

ScrollingContainer::ScrollingContainer(rt::Ref<IScrollItemFactory> scrollItemFactory)
    : _factory(std::move(scrollItemFactory)) {
  EventDispatcher::on("touch", *this, [this](rt::Event& event) {
    const rt::Touch* touch = rt::Touch::on(event, *this);
    // scrolledSinceTouchBegin compares with this: begun at 120 and now at 150 is a drag, back at
    // 120 it isn't.
    if (touch && touch->phase() == rt::TouchPhase::began) _touchedAt = scrollY();
  });
}

rt::DisplayObject* ScrollingContainer::addScrollItem(const rt::Value& item) {
  rt::Ref<rt::DisplayObject> row = item.instance<rt::DisplayObject>();
  // Without a factory, or when it returns none, nothing is added.
  if (!row && _factory) row = _factory->createScrollItem(rt::toText(item));
  if (row) addChild(row);
  return row.get();
}

}  // namespace match
