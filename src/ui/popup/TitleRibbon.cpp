/*
 * Builds a popup's title ribbon from a named layout: the constructor places the background and the
 * text field, sets the font, and passes the title through setText, which puts it in capitals.
 */
#include "ui/popup/TitleRibbon.h"

#include "app/StringUtil.h"
#include "assets/Fonts.h"
#include "ui/layout/LayoutUse.h"
#include "ui/layout/LayoutUtils.h"

namespace match {

const rt::Class& TitleRibbon::type() {
  static const rt::Class& type =
      rt::Class::define<TitleRibbon>("com.vessoria.match.ui.elements.TitleRibbon", BaseUiElement::type())
          .constructor<std::string>();
  return type;
}
RT_CLASS(TitleRibbon)
USES_LAYOUT(TitleRibbon, "TitleRibbonsLayout", "title_bg", "title_text")

TitleRibbon::TitleRibbon(const std::string& text) {
  useLayout("TitleRibbonsLayout", "TitleRibbon");
  LayoutUtils::initAsset("title_bg", _layout.get(), *this);
  _text = LayoutUtils::initAsset<VSTextField>("title_text", _layout.get(), *this);
  // setText writes through _text without asking, so construction must not go on without the field.
  if (!_text) throw std::runtime_error("the title ribbon has no text");
  _text->setFontName(std::string(Fonts::Headline_Size46_StrokeB75750F));
  _text->setFontSize(60);
  setText(text);
}

void TitleRibbon::setText(std::string_view text) {
  _text->setText(StringUtil::toUpperCase(text));
}

}  // namespace match
