#pragma once

#include "runtime/stage/Container.h"
#include "runtime/stage/Quad.h"

namespace match {

// The second tap of two was meant for what lay there before: until anybody can have read them, a clear sheet
// lies over buttons that have just come. It's gone so soon that a lesson on one of them may begin below it.
class ClearSheet final : public rt::Quad {
 public:
  static void cover(rt::Container& buttons, const rt::Rect& box);
  ClearSheet(double width, double height) : Quad(width, height) { setAlpha(0); }
};

}  // namespace match
