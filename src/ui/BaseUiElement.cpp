/*
 * Registers the element with its `layoutName` property and chooses its size: the container's own
 * if the flag is set, else that of `_layout`, then that of `_layoutSprite`, and 0 with neither.
 */
#include "ui/BaseUiElement.h"

namespace match {

const rt::Class& BaseUiElement::type() {
  static const rt::Class& type =
      rt::Class::define<BaseUiElement>("match.BaseUiElement", rt::Container::type())
          .property<&BaseUiElement::layoutName>("layoutName");
  return type;
}
RT_CLASS(BaseUiElement)

double BaseUiElement::width() const {
  if (_usingOriginalSizeFunction) return rt::Container::width();
  return _layout ? _layout->width : _layoutSprite ? _layoutSprite->width() : 0;
}

double BaseUiElement::height() const {
  if (_usingOriginalSizeFunction) return rt::Container::height();
  return _layout ? _layout->height : _layoutSprite ? _layoutSprite->height() : 0;
}

}  // namespace match
