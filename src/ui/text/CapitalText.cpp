/*
 * `setText` turns what it is given into capitals before the base field gets it, so the spelling
 * that came in isn't kept here.
 */
#include "ui/text/CapitalText.h"

#include "app/StringUtil.h"

namespace match {

const rt::Class& CapitalText::type() {
  static const rt::Class& type =
      rt::Class::define<CapitalText>("match.CapitalText", rt::TextField::type())
          .constructor<double, double, std::string, std::string, double, uint32_t>();
  return type;
}
RT_CLASS(CapitalText)

void CapitalText::setText(std::string text) {
  rt::TextField::setText(StringUtil::toUpperCase(text));
}

}  // namespace match
