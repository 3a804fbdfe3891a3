/*
 * Darkens the stage, turns a spinner on it and holds the scroll view still while something loads.
 * The overlay goes when two things have happened in either order: removeOverlay was called and the
 * minimum time has passed. Afterwards scrolling resumes with the remembered velocity.
 */
#include "features/map/MapLoadingOverlay.h"

#include "app/display/DisplayUtils.h"
#include "ui/UiKit.h"
#include "ui/layout/LayoutUtils.h"

namespace match {
namespace {

constexpr double MINIMUM_OVERLAY_DURATION = 2, FADE = 0.25, DARKNESS = 0.65;

void fade(rt::DisplayObject& object, double alpha) {
  UiKit::tweens().tween(object, FADE).to("alpha", alpha).ease(rt::Ease::expoOut);
}

}  // namespace

void MapLoadingOverlay::addOverlay() {
  // While the minimum time runs, a new call withdraws an earlier wish to hide.
  _shouldHideOverlay = false;
  if (_overlay) return;
  UiKit& kit = UiKit::instance();
  const double width = LayoutUtils::stageWidth(), height = LayoutUtils::stageHeight();
  _overlay = rt::make<rt::Quad>(width, height, 0u);
  _overlay->setAlpha(0);
  kit.engine.stage->addChild(_overlay);
  fade(*_overlay, DARKNESS);

  // Without the texture the darkness appears alone, so later code checks for the spinner.
  if (const rt::Ref<rt::Texture> texture = kit.assets.getTexture("generic_loader_spinner")) {
    _loadingSpinner = rt::make<rt::Image>(texture);
    DisplayUtils::movePivotToCenter(*_loadingSpinner);
    _loadingSpinner->setPosition(width / 2, height / 2);
    _loadingSpinner->setScale(2);
    _loadingSpinner->setAlpha(0);
    kit.engine.stage->addChild(_loadingSpinner);
    fade(*_loadingSpinner, 1);
    kit.engine.plain.tween(*_loadingSpinner, 1.5).to("rotation", 2 * M_PI).ease(rt::Ease::linear).repeat(-1);
  }
  // Read before it is set to 0, or there would be nothing to restore.
  _verticalVelocityMemo = _scrollView.verticalVelocity();
  _scrollView.setVerticalVelocity(0);
  _scrollView.setScrollEnabled(false);
  _loadingOverlayTimer =
      kit.engine.plain.after(MINIMUM_OVERLAY_DURATION, *this, [this] { overlayTimerEnd(); });
}

void MapLoadingOverlay::overlayTimerEnd() {
  // Cleared first, because removeOverlay does nothing while the timer is set.
  _loadingOverlayTimer = {};
  if (_shouldHideOverlay) removeOverlay();
}

void MapLoadingOverlay::removeOverlay() {
  // Asked for after 0.5 seconds, the fade starts at 2; asked for after 3, it starts at once.
  _shouldHideOverlay = true;
  if (!_overlay || _loadingOverlayTimer) return;
  if (_loadingSpinner) fade(*_loadingSpinner, 0);
  fade(*_overlay, 0);
  _loadingOverlayTimer = UiKit::tweens().after(FADE, *this, [this] { removeOverlayComplete(); });
}

void MapLoadingOverlay::removeOverlayComplete() {
  // Repeated calls of removeOverlay may end here more than once.
  if (!_overlay) return;
  std::exchange(_overlay, nullptr)->removeFromParent(true);
  if (_loadingSpinner) std::exchange(_loadingSpinner, nullptr)->removeFromParent(true);
  _scrollView.setScrollEnabled(true);
  _scrollView.setVerticalVelocity(_verticalVelocityMemo);
  _scrollView.resumeScrolling();
}

// Both pictures are children of the stage, so they have to be removed from there explicitly.
void MapLoadingOverlay::onDispose() {
  if (_overlay) _overlay->removeFromParent(true);
  if (_loadingSpinner) _loadingSpinner->removeFromParent(true);
  rt::Object::onDispose();
}

}  // namespace match
