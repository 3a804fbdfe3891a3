#include "ui/workbench/FlowLayout.h"

#include <algorithm>

#include "runtime/controls/Control.h"

namespace match {

rt::Layout::Result FlowLayout::arrange(rt::Container& children, rt::Point room) {
  std::vector<std::pair<rt::DisplayObject*, rt::Point>> line;
  rt::Point content;
  double x = 0, top = 0, height = 0;
  const auto endLine = [&] {
    for (const auto& [child, size] : line)
      child->setY(top + (height - size.y) / 2 + child->pivotY() * child->scaleY());
    line.clear();
    content.y = top + height;
  };
  for (int i = 0; i < children.childCount(); ++i) {
    rt::DisplayObject& child = *children.childAt(i);
    if (auto* control = dynamic_cast<rt::Control*>(&child)) control->validate();
    const rt::Point size = rt::takenSize(child);
    if (x > 0 && x + size.x > room.x) {
      endLine();
      top = content.y + _gap;
      x = height = 0;
    }
    child.setX(x + child.pivotX() * child.scaleX());
    line.emplace_back(&child, size);
    x += size.x + _gap;
    height = std::max(height, size.y);
    content.x = std::max(content.x, x - _gap);
  }
  endLine();
  return {content, content};
}

}  // namespace match
