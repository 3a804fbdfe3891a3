#include "features/level/panel/PanelText.h"

#include <stdexcept>

#include "ui/layout/LayoutUtils.h"

namespace match {

rt::Ref<VSTextField> PanelText::addTo(rt::Container& owner, const Layout* layout,
                                      const std::string& text) const {
  rt::Ref<VSTextField> field = LayoutUtils::initAsset<VSTextField>(entry, layout, owner);
  if (!field) throw std::runtime_error("the panel has no text " + std::string(entry));
  field->setDynamicNumericOnly(isNumber);
  field->setFontName(std::string(font));
  field->setFontSize(size);
  field->setText(text);
  return field;
}

}  // namespace match
