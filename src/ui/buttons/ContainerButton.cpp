/*
 * Registers the button under the name that layouts use, as a kind of rt::Button.
 */
#include "ui/buttons/ContainerButton.h"

namespace match {

const rt::Class& ContainerButton::type() {
  static const rt::Class& type =
      rt::Class::define<ContainerButton>("com.orvo.uicomponents.button.ContainerButton", rt::Button::type());
  return type;
}
RT_CLASS(ContainerButton)

}  // namespace match
