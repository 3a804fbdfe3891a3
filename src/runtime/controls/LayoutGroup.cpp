/*
 * Measures and places a group's children during validation. A changed child list, a resized child,
 * another layout or a "change" from the current one merely invalidates the group, so several
 * changes are settled by one pass.
 */
#include "runtime/controls/LayoutGroup.h"

#include <algorithm>

namespace rt {

const Class& LayoutGroup::type() {
  static const Class& type = Class::define<LayoutGroup>("rt.LayoutGroup", Control::type())
                                 .property<&LayoutGroup::layout, &LayoutGroup::setLayout>("layout")
                                 .property<&LayoutGroup::contentWidth>("contentWidth")
                                 .property<&LayoutGroup::contentHeight>("contentHeight");
  return type;
}
RT_CLASS(LayoutGroup)

LayoutGroup::LayoutGroup(Ref<Layout> layout) {
  setLayout(std::move(layout));
}

void LayoutGroup::setLayout(Ref<Layout> layout) {
  // A layout may go on serving other groups, so the old one must stop invalidating this group.
  if (_layout) _layout->off<&LayoutGroup::onContentResized>("change", *this);
  _layout = std::move(layout);
  if (_layout) _layout->on<&LayoutGroup::onContentResized>("change", *this);
  invalidate("layout");
}

void LayoutGroup::onValidate() {
  const Layout::Result result = arrange(_layout.get(), *this, written());
  _content = result.content;
  setMeasured(result.view.x, result.view.y);
}

void LayoutGroup::onChildrenChanged() {
  invalidate("layout");
}

Layout::Result arrange(Layout* layout, Container& children, Point room) {
  if (layout) return layout->arrange(children, room);
  Layout::Result result;
  for (int i = 0; i < children.childCount(); ++i) {
    DisplayObject& child = *children.childAt(i);
    if (auto* control = dynamic_cast<Control*>(&child)) control->validate();
    const Point size = takenSize(child);
    // Finds the far edge: x 30, pivot 10, scale 2 and a taken width of 80 give 30 - 20 + 80 = 90.
    // Without a layout, `room` plays no part.
    result.content.x =
        std::max(result.content.x, child.x() - child.pivotX() * std::abs(child.scaleX()) + size.x);
    result.content.y =
        std::max(result.content.y, child.y() - child.pivotY() * std::abs(child.scaleY()) + size.y);
  }
  result.view = result.content;
  return result;
}

}  // namespace rt
