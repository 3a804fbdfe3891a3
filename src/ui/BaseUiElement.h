#pragma once

#include "ui/layout/LaidOut.h"

namespace match {

// A part of the interface with a layout of its own: a ribbon, a badge, a row. It is as large as its layout
// was drawn, whatever its children measure.
//
//   PriceTag::PriceTag() {
//     buildLayout("PriceTagLayout");   // a display tree; its "_names" go to the fields of this class
//   }
//   TitleRibbon::TitleRibbon() {
//     useLayout("TitleRibbonsLayout", "TitleRibbon");   // entries, placed one by one
//     LayoutUtils::initAsset("title_bg", _layout.get(), *this);
//   }
class BaseUiElement : public LaidOut<rt::Container> {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // Listeners and all that the layout of entries has put here go; the subclass may build anew.
  virtual void invalidate() { tearDown(); }
  // Textures came back after a loss; for those who drew something of their own with them.
  virtual void contextRefresh() {}

  double width() const override;
  double height() const override;
  // The content's measured size counts, not the layout's.
  void setUsingOriginalSizeFunction(bool use) { _usingOriginalSizeFunction = use; }

 protected:
  bool _usingOriginalSizeFunction = false;
};

}  // namespace match
