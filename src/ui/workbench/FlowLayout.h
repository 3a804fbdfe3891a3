#pragma once

#include "runtime/controls/Layout.h"

namespace match {

// One child after the other, and on to the next line where the room ends, as the words of a text.
class FlowLayout : public rt::Layout {
 public:
  explicit FlowLayout(double gap = 10) : _gap(gap) {}

  Result arrange(rt::Container& children, rt::Point room) override;

 private:
  double _gap;
};

}  // namespace match
