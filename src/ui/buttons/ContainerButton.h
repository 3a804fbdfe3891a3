#pragma once

#include "runtime/controls/Button.h"

namespace match {

// The usual button of the layouts. Its face is whatever is added to it, and `child("price")` finds it there.
// It sends "triggered".
class ContainerButton : public rt::Button {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }
};

}  // namespace match
