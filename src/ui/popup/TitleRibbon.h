#pragma once

#include "ui/BaseUiElement.h"
#include "ui/text/VSTextField.h"

namespace match {

// The ribbon with the title that lies over the upper edge of a popup.
class TitleRibbon : public BaseUiElement {
 public:
  explicit TitleRibbon(const std::string& text = {});
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  // In capitals.
  void setText(std::string_view text);

 private:
  rt::Ref<VSTextField> _text;
};

}  // namespace match
