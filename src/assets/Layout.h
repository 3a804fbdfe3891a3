#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "runtime/core/Object.h"

namespace match {

class SubObject;

// Where the parts of a screen, a popup or a map lie, as drawn in a design tool. Everybody who shows it shares
// it: nobody changes it.
class Layout : public rt::Object {
 public:
  // What an entry becomes.
  static constexpr std::string_view BUTTON = "BT", SCALE_BUTTON = "SB", CLASS = "CL", IMAGE = "IM",
                                    TEXT = "TX";

  // The first entry of that name, parents before their children; none when there is none. An entry that has
  // an instance name can go by that.
  SubObject* getChildByName(std::string_view childName, bool recursive = true,
                            bool useInstanceName = false) const;

  // In pixels.
  int width = 0, height = 0;
  std::vector<rt::Ref<SubObject>> children;
};

// One entry. With children it is the layout of what it becomes.
class SubObject : public Layout {
 public:
  std::string_view type = IMAGE;
  // Wide screens have pictures of their own for the same things: "_landscape" isn't part of the name.
  std::string name;
  std::string textureName;
  // Tells several entries of one class apart.
  std::string instanceName;
  // What a button calls; else whatever the designer noted.
  std::string data;
  // The centre, as shares of the parent's size. NaN where nothing is said.
  double x = 0, y = 0;
  // Edges of the stage that it keeps to, with a distance: "Left^20", "Bottom".
  std::vector<std::string> anchor;
  bool isVisible = true;
  bool wideAdjust = false;
};

}  // namespace match
