#pragma once

#include "ui/popup/TextSlider.h"
#include "ui/text/VSTextField.h"

namespace match {

// The same with words that the caller has written. They lie on a ribbon.
class TextFieldSlider : public TextSlider {
 public:
  explicit TextFieldSlider(rt::Ref<VSTextField> textField, bool playEffects = true)
      : TextSlider(playEffects, {.fallScale = 1.4, .ringScaleX = 0.2}), _textField(std::move(textField)) {}

  void setTextField(rt::Ref<VSTextField> textField) { _textField = std::move(textField); }

 protected:
  rt::Ref<rt::DisplayObject> makeWords() override;

 private:
  rt::Ref<VSTextField> _textField;
};

}  // namespace match
