#pragma once

#include "runtime/controls/List.h"

namespace match {

// All episodes, the newest at the top, and below each one who has come that far. A tap on an open one sends
// "scrollToEpisode", which the map follows, and "closeQuickMap".
class MapScrollList : public rt::List {
 public:
  // Kinds of rows.
  static constexpr std::string_view MAP = "map", FRIEND = "friend";

  MapScrollList();
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // Takes the place of what marks it in a layout.
  void layOver(const rt::DisplayObject& scroller);
  // As things are now, with the player's own episode in view.
  void update();
  static rt::Value rows();

 private:
  void onChosen();
};

}  // namespace match
