#pragma once

#include "runtime/render/ColorFilter.h"
#include "runtime/render/Painter.h"

namespace rt {

class DisplayObject;

// Leaves the colours as they are, and lets a soft white light shine around whatever it is set on.
class GlowFilter final : public ColorFilter {
 public:
  // The light alone, in the object's own space.
  void shine(DisplayObject& object, Painter& painter) const;
};

}  // namespace rt
