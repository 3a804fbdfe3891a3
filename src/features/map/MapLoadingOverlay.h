#pragma once

#include "runtime/motion/Tweens.h"
#include "runtime/stage/Image.h"
#include "ui/scroll/ScrollView.h"

namespace match {

// Darkens the map and holds it while a land that should be seen has no picture yet. It stays long enough not
// to flicker.
class MapLoadingOverlay : public rt::Object {
 public:
  explicit MapLoadingOverlay(ScrollView& scrollView) : _scrollView(scrollView) {}

  void addOverlay();
  // As soon as it has been seen.
  void removeOverlay();

 protected:
  void onDispose() override;

 private:
  void overlayTimerEnd();
  void removeOverlayComplete();

  ScrollView& _scrollView;
  rt::Ref<rt::Quad> _overlay;
  rt::Ref<rt::Image> _loadingSpinner;
  rt::Tween _loadingOverlayTimer;
  bool _shouldHideOverlay = false;
  double _verticalVelocityMemo = 0;
};

}  // namespace match
