#pragma once

#include "runtime/controls/Control.h"
#include "ui/layout/LaidOut.h"

namespace match {

// The same for rows that a list makes and uses again: when its "data" become others, what the layout has put
// here goes, and `onValidate` builds it anew.
class BaseControlElement : public LaidOut<rt::Control> {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void invalidate(std::string_view flag = "all") override;
  double width() const override { return _layout ? _layout->width : 0; }
  double height() const override { return _layout ? _layout->height : 0; }
};

}  // namespace match
