#pragma once

#include <string>

#include "runtime/controls/Popup.h"

namespace match {

// A long text for developers, over the whole stage.
class DeltaInfoPopup final : public rt::Popup {
 public:
  static void show(const std::string& text);
  explicit DeltaInfoPopup(std::string text) : _text(std::move(text)) {}

 protected:
  void build() override;

 private:
  const std::string _text;
};

}  // namespace match
