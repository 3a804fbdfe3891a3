/*
 * Keeps a list of entries in step with the stage, each with a weak hold on its popup and a strong
 * one on its overlay. `add` puts both on the stage and `fit` gives them size and place, again at
 * each resize. An entry leaves through `take` alone, which also disposes of the overlay, whether
 * `remove`, a removal event, the check on each frame or the layer's own end asks for it.
 */
#include "runtime/controls/PopupLayer.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "runtime/controls/Control.h"
#include "runtime/controls/Layout.h"
#include "runtime/stage/Quad.h"

namespace rt {

void PopupLayer::onCreated() {
  if (!_stage) return;
  _stage->on<&PopupLayer::refit>("resize", *this);
  _stage->on<&PopupLayer::onRemoved>("removed", *this);
  _stage->on<&PopupLayer::clearUp>("enterFrame", *this);
}

// Only the overlays go; the popups stay on the stage. An entry whose popup is gone yields null
// here, which `take` matches too, so each round shortens the list.
void PopupLayer::onDispose() {
  while (!_entries.empty()) take(_entries.back().popup.get());
  _stage = nullptr;
  Object::onDispose();
}

// Somebody took a popup away without asking the layer: its overlay must not stay and block the game.
void PopupLayer::onRemoved(Event& event) {
  auto* gone = dynamic_cast<DisplayObject*>(event.target());
  // Something removed from deeper inside a popup has another parent and doesn't count.
  if (gone && gone->parent() == _stage.get()) take(gone);
}

// The same for popups that were disposed, which sends no event.
void PopupLayer::clearUp() {
  // Null matches an entry whose popup no longer exists. Each call takes one, so it repeats until
  // none is left.
  while (take(nullptr)) {
  }
}

void PopupLayer::add(Ref<DisplayObject> popup, const Place& place) {
  if (!popup || popup->isDisposed() || !_stage || has(*popup)) return;
  Entry entry{popup.get(), nullptr, place.isCentred};
  if (place.isModal) entry.overlay = place.overlay ? place.overlay() : clearOverlay();
  if (entry.overlay) {
    entry.overlay->setName(popup->classInfo().name() + "overlay");
    // The overlay goes first and so lies beneath its popup, but above the popups added earlier.
    _stage->addChild(entry.overlay);
  }
  _stage->addChild(popup);
  _entries.push_back(entry);
  fit(entry);
}

void PopupLayer::remove(DisplayObject& popup, bool dispose) {
  Ref<DisplayObject> keep(&popup);
  // The entry goes before the popup leaves the stage, so that `onRemoved` finds nothing left to
  // do.
  if (!take(&popup)) throw std::invalid_argument("not on the popup layer: " + popup.classInfo().name());
  popup.removeFromParent(dispose);
}

const PopupLayer::Entry* PopupLayer::find(const DisplayObject& popup) const {
  const auto found = std::find_if(_entries.begin(), _entries.end(),
                                  [&](const Entry& entry) { return entry.popup == &popup; });
  // Points into the list, so it holds only until an entry is added or erased.
  return found == _entries.end() ? nullptr : &*found;
}

bool PopupLayer::take(const DisplayObject* popup) {
  const auto found = std::find_if(_entries.begin(), _entries.end(),
                                  [&](const Entry& entry) { return entry.popup == popup; });
  if (found == _entries.end()) return false;
  // Held here and erased from the list first, because removing the overlay can lead back into
  // `onRemoved`.
  Ref<DisplayObject> overlay = found->overlay;
  _entries.erase(found);
  if (overlay) overlay->removeFromParent(true);
  return true;
}

std::vector<Ref<DisplayObject>> PopupLayer::popups() const {
  std::vector<Ref<DisplayObject>> popups;
  for (const Entry& entry : _entries) {
    if (entry.popup) popups.emplace_back(entry.popup.get());
  }
  return popups;
}

DisplayObject* PopupLayer::top() const {
  const auto found =
      std::find_if(_entries.rbegin(), _entries.rend(), [](const Entry& entry) { return bool(entry.popup); });
  return found == _entries.rend() ? nullptr : found->popup.get();
}

DisplayObject* PopupLayer::overlayOf(const DisplayObject& popup) const {
  const Entry* entry = find(popup);
  return entry ? entry->overlay.get() : nullptr;
}

void PopupLayer::centre(DisplayObject& popup) const {
  if (!_stage) return;
  if (auto* control = dynamic_cast<Control*>(&popup)) control->validate();
  const Point size = takenSize(popup);
  // The pivot is added because the position is that of the pivot: on a stage 800 wide, a popup 200
  // wide with its pivot at 100 and scale 1 gets 300 + 100 = 400.
  popup.setPosition((_stage->stageWidth() - size.x) / 2 + popup.pivotX() * std::abs(popup.scaleX()),
                    (_stage->stageHeight() - size.y) / 2 + popup.pivotY() * std::abs(popup.scaleY()));
}

void PopupLayer::fit(const Entry& entry) const {
  if (entry.overlay) {
    entry.overlay->setPosition(0, 0);
    entry.overlay->setWidth(_stage->stageWidth());
    entry.overlay->setHeight(_stage->stageHeight());
  }
  if (entry.isCentred && entry.popup) centre(*entry.popup);
}

void PopupLayer::refit() {
  if (!_stage) return;
  // A copy, since centring validates controls, and what that runs may change the list.
  const std::vector<Entry> entries = _entries;
  for (const Entry& entry : entries) fit(entry);
}

Ref<DisplayObject> PopupLayer::clearOverlay() {
  // The size is of no matter, as `fit` stretches it over the stage.
  Ref<Quad> quad = make<Quad>(100.0, 100.0, 0u);
  quad->setAlpha(0);
  return quad;
}

}  // namespace rt
