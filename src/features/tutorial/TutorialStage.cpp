/*
 * Builds the overlay and the narration of tutorials, and tells whether the player can act on the
 * current step. Both share `_places`, are built together, and on each "enterFrame" follow the
 * objects that they were placed by. The questions from outside are answered from the overlay's
 * holes and missing targets, from the narration's way on, and from the drawing order that
 * `isAbove` works out.
 */
#include "features/tutorial/TutorialStage.h"

#include <algorithm>

#include "runtime/controls/Button.h"
#include "ui/UiKit.h"
#include "ui/layout/LayoutUtils.h"
#include "ui/popup/ClearSheet.h"

namespace match {
namespace {

// In the order of drawing.
bool isAbove(const rt::DisplayObject& one, const rt::DisplayObject& other) {
  // The way from `other` up to its root is kept, then `one` climbs until its parent lies on that
  // way. There both branches are siblings, and the higher child index is drawn later. An object
  // isn't above itself, nor above what lies within it or in another tree.
  std::vector<const rt::DisplayObject*> way;
  for (const rt::DisplayObject* at = &other; at; at = at->parent()) way.push_back(at);
  for (const rt::DisplayObject* at = &one; at->parent(); at = at->parent()) {
    const auto meeting = std::find(way.begin(), way.end(), at->parent());
    if (meeting == way.end()) continue;
    // One lies within the other.
    if (meeting == way.begin()) return false;
    return at->parent()->childIndex(*at) > at->parent()->childIndex(**(meeting - 1));
  }
  return false;
}

// A button's label lies over its face, which is what steps name.
const rt::DisplayObject& withItsButton(const rt::DisplayObject& object) {
  for (const rt::DisplayObject* at = &object; at; at = at->parent()) {
    if (dynamic_cast<const rt::Button*>(at)) return *at;
  }
  return object;
}

}  // namespace

void TutorialStage::onCreated() {
  TutorialView::onCreated();
  // The overlay comes first on the stage, too, when both are built anew.
  _overlay = rt::make<UIOverlayManger>(_places);
  _narration = rt::make<UINarrationManger>(_places, *_overlay);
  UiKit::instance().engine.stage->on<&TutorialStage::onEnterFrame>("enterFrame", *this);
}

void TutorialStage::onDispose() {
  _narration->dispose();
  _overlay->dispose();
  TutorialView::onDispose();
}

void TutorialStage::onEnterFrame() {
  // The overlay goes first, since the narration's `makeRoom` reads its holes.
  _overlay->follow();
  _narration->follow();
}

void TutorialStage::reset() {
  _overlay->reset();
  _narration->reset();
}

std::string TutorialStage::obstacle() const {
  const UIOverlay* overlay = _overlay->overlay();
  if (!overlay) return "";
  if (const std::string missing = _overlay->missing(); !missing.empty()) return missing + " isn't there";
  rt::Stage& stage = *UiKit::instance().engine.stage;
  const rt::Rect sight{0, 0, LayoutUtils::stageWidth(), LayoutUtils::stageHeight()};
  bool isOpen = false;
  for (const OverlayHole& hole : overlay->holes()) {
    if (!hole.isClickable || !sight.contains(hole.place.centre())) continue;
    isOpen = true;
    const rt::DisplayObject* hit = stage.hitTest(hole.place.centre());
    if (hit && hole.target && isAbove(*hit, withItsButton(*hole.target)) &&
        !dynamic_cast<const ClearSheet*>(hit))
      return rt::join(hit->name(), " lies over ", hole.target->name());
  }
  // With nothing missing, the message is left for one case: there are clickable holes, but the
  // centre of each is off the stage, and the narration offers no way on.
  return isOpen || _narration->hasWayOn() || holdsTouches() ? "" : "nothing can be touched";
}

bool TutorialStage::isInterrupted() const {
  const UIOverlay* overlay = _overlay->overlay();
  const auto popups = UiKit::instance().popups->popups();
  return overlay && std::any_of(popups.begin(), popups.end(), [&](const auto& popup) {
           return popup->stage() && isAbove(*popup, *overlay);
         });
}

bool TutorialStage::holdsTouches() const {
  const UIOverlay* overlay = _overlay->overlay();
  if (!overlay || !_overlay->missing().empty() || _narration->hasWayOn()) return false;
  // An overlay without holes holds touches too, as `none_of` is true for an empty list.
  return std::none_of(overlay->holes().begin(), overlay->holes().end(),
                      [](const OverlayHole& hole) { return hole.isClickable; });
}

}  // namespace match
