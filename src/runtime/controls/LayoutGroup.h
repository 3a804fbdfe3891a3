#pragma once

#include "runtime/controls/Control.h"
#include "runtime/controls/Layout.h"

namespace rt {

// Lays its children out by a layout, and again whenever one comes, goes or gets another size. Without a
// layout they stay where they are. Touches fall through the places between them.
class LayoutGroup : public Control {
 public:
  explicit LayoutGroup(Ref<Layout> layout = nullptr);
  static const Class& type();
  const Class& classInfo() const override { return type(); }

  Layout* layout() const { return _layout.get(); }
  void setLayout(Ref<Layout> layout);
  // The room that the children take, as it was at the last validation.
  double contentWidth() const { return _content.x; }
  double contentHeight() const { return _content.y; }

 protected:
  void onValidate() override;
  void onChildrenChanged() override;
  void onContentResized() override { invalidate("layout"); }
  bool isSolid() const override { return false; }

 private:
  Ref<Layout> _layout;
  Point _content;
};

// Lays out the children by a layout, or measures them as they lie when there is none.
Layout::Result arrange(Layout* layout, Container& children, Point room);

}  // namespace rt
