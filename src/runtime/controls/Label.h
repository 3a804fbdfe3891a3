#pragma once

#include "runtime/controls/Control.h"
#include "runtime/text/TextField.h"

namespace rt {

// A text that takes the room it needs. With a written width it breaks its lines there.
class Label : public Control {
 public:
  explicit Label(std::string text = {});
  static const Class& type();
  const Class& classInfo() const override { return type(); }

  const std::string& text() const { return _field->text(); }
  void setText(std::string text);
  // For font, colour and alignment. Its size is the label's business.
  TextField& field() const { return *_field; }

 protected:
  void onValidate() override;
  void onContentResized() override { invalidate("size"); }
  bool isSolid() const override { return false; }

 private:
  Ref<TextField> _field;
};

}  // namespace rt
