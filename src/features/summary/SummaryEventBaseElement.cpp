/*
 * Lets animate() run on the first startAnimation() alone; the flag is set before the call, so
 * later showings change nothing.
 */
#include "features/summary/SummaryEventBaseElement.h"

namespace match {

const rt::Class& SummaryEventBaseElement::type() {
  static const rt::Class& type =
      rt::Class::define<SummaryEventBaseElement>("match.SummaryEventBaseElement", BaseUiElement::type());
  return type;
}
RT_CLASS(SummaryEventBaseElement)

void SummaryEventBaseElement::startAnimation() {
  if (!std::exchange(_animated, true)) animate();
}

}  // namespace match
