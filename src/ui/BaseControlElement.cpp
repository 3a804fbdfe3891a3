/*
 * Registers the control with the runtime and tears its layout down after the base has handled the
 * flag "data"; "all" doesn't do so here.
 */
#include "ui/BaseControlElement.h"

namespace match {

const rt::Class& BaseControlElement::type() {
  static const rt::Class& type =
      rt::Class::define<BaseControlElement>("match.BaseControlElement", rt::Control::type());
  return type;
}
RT_CLASS(BaseControlElement)

void BaseControlElement::invalidate(std::string_view flag) {
  rt::Control::invalidate(flag);
  if (flag == "data") tearDown();
}

}  // namespace match
