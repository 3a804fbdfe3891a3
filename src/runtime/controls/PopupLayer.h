#pragma once

#include <functional>
#include <string>
#include <vector>

#include "runtime/stage/Stage.h"

namespace rt {

// Keeps what is shown over everything else: popups, each on an overlay of its own, all of them direct
// children of the stage. What is added to the stage later lies above. The overlays always cover the stage,
// and centred popups stay in its middle.
class PopupLayer : public Object {
 public:
  using OverlayFactory = std::function<Ref<DisplayObject>()>;

  explicit PopupLayer(Stage& stage) : _stage(&stage) {}

  struct Place {
    // Whether it has an overlay, which keeps touches from whatever lies below.
    bool isModal = true;
    bool isCentred = true;
    // What makes the overlay; by default nothing is seen of it.
    OverlayFactory overlay = {};
  };
  // Nothing happens to one that is there already. The overlay is named after the popup's class, with
  // "overlay" behind it.
  void add(Ref<DisplayObject> popup, const Place& place);
  void add(Ref<DisplayObject> popup) { add(std::move(popup), Place()); }
  // Throws a std::invalid_argument when the popup isn't on the layer.
  void remove(DisplayObject& popup, bool dispose = false);

  bool has(const DisplayObject& popup) const { return find(popup) != nullptr; }
  bool isEmpty() const { return !top(); }
  // From bottom to top.
  std::vector<Ref<DisplayObject>> popups() const;
  DisplayObject* top() const;
  DisplayObject* overlayOf(const DisplayObject& popup) const;
  void centre(DisplayObject& popup) const;
  // Fits all overlays to the stage and centres what is to be centred; it does so by itself when the stage
  // changes.
  void refit();

  Stage* stage() const { return _stage.get(); }
  static Ref<DisplayObject> clearOverlay();

 protected:
  void onCreated() override;
  void onDispose() override;

 private:
  struct Entry {
    Weak<DisplayObject> popup;
    Ref<DisplayObject> overlay;
    bool isCentred = false;
  };

  const Entry* find(const DisplayObject& popup) const;
  bool take(const DisplayObject* popup);
  void onRemoved(Event& event);
  void clearUp();
  void fit(const Entry& entry) const;

  Weak<Stage> _stage;
  std::vector<Entry> _entries;
};

}  // namespace rt
