#pragma once

#include <string_view>

#include "assets/Layout.h"
#include "runtime/stage/Container.h"
#include "ui/text/VSTextField.h"

namespace match {

// Makes the text of an entry in a layout, in the panel's letters. Numbers look alike in every language.
struct PanelText {
  std::string_view entry, font;
  double size;
  bool isNumber = false;

  // Throws when the layout has no such text.
  rt::Ref<VSTextField> addTo(rt::Container& owner, const Layout* layout, const std::string& text = {}) const;
};

}  // namespace match
