#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "features/tutorial/TutorialPlaces.h"
#include "features/tutorial/UIOverlay.h"

namespace match {

// Something that a tutorial wants to be seen through the darkness. Its hole is measured anew whenever that
// may have moved.
struct OverlayEntry {
  std::string type;
  // A cell or a name.
  std::string object;
  bool isClickable = true;
  // Of a hole that is told by its size and place.
  rt::Value data = {};
  // What was found under the name.
  rt::Weak<rt::DisplayObject> target = {};

  // The entries that a command asks for: `objects` of a kind, and those in `not_clickable` only to be seen.
  static std::vector<OverlayEntry> of(std::string_view kind, const rt::Value& command);
  // "addHole" has kinds of its own.
  static std::vector<OverlayEntry> added(const rt::Value& command);
  // What an overlay shows by itself.
  static std::vector<OverlayEntry> ofOverlay(std::string_view overlayType);

  // The tutorial can do without it.
  bool isOptional() const { return type == "friends" || type == "developer"; }
  // None when there is nothing to be seen. Buttons of levels are those of `level`.
  std::optional<OverlayHole> hole(const TutorialPlaces& places, int level);

 private:
  rt::DisplayObject* find(int level) const;
};

}  // namespace match
