#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "features/tutorial/OverlayEntry.h"

namespace match {

// Lets tutorials darken the stage and cut holes where the player is to look or touch. It listens to the
// commands "showOverlay", "addHole" and "hideOverlay"; holes add up until the overlay is hidden. They stay on
// their targets, wherever those move and however the screen is held.
//
// Besides, screens hold touches with overlays of their own here, by name.
class UIOverlayManger : public rt::Object {
 public:
  // Overlays of this type let pieces be swapped between their holes only.
  static constexpr std::string_view BOARD = "board";

  explicit UIOverlayManger(const TutorialPlaces& places) : _places(places) {}

  bool canSwipeObjects(const GameObject& first, const GameObject& second) const;
  // The cells that may be swapped; none when the overlay doesn't say.
  std::vector<std::string> openCells() const;
  // While it is shown.
  const UIOverlay* overlay() const { return _overlay.get(); }
  // Of the wanted things that aren't there, one.
  const std::string& missing() const { return _missing; }

  // All but the named overlays.
  void reset();
  // On top of everything, with all holes measured anew.
  void invalidate();
  // Where its targets have moved, the holes go after them.
  void follow();

  void addGeneralOverlay(const std::string& name, uint32_t color = 0, double alpha = 0);
  void removeGeneralOverlay(const std::string& name);

 protected:
  void onCreated() override;
  void onDispose() override;

 private:
  void onShowOverlay(rt::Event& event);
  void onAddHole(rt::Event& event);
  void onHideOverlay();
  void onScreenInvalidated();
  void add(std::vector<OverlayEntry> entries);
  void removeOverlay();
  rt::Rect area() const;
  std::vector<OverlayHole> holes();

  const TutorialPlaces& _places;
  std::string _type, _areaName;
  int _level = 0;
  std::vector<OverlayEntry> _entries;
  // The same with what the type of overlay brings, and the first of them that isn't there.
  std::vector<OverlayEntry> _shown;
  std::string _missing;
  rt::Ref<UIOverlay> _overlay;
  std::map<std::string, rt::Ref<rt::Quad>, std::less<>> _general;
};

}  // namespace match
