#pragma once

#include "ui/scroll/ScrollView.h"

namespace match {

// A scroll view with planes beside its content that pass at speeds of their own; see ParallaxPlane. They are
// added to the view itself, and the slowest of them lies at the back.
class ParallaxScrollView : public ScrollView {
 public:
  using ScrollView::ScrollView;

  void setContentOffset(rt::Point offset) override;
  void addChildAt(rt::Ref<rt::DisplayObject> child, int index) override;

 private:
  void sortPlanes();
};

}  // namespace match
