#pragma once

#include "runtime/text/TextField.h"
#include "ui/BaseUiElement.h"

namespace match {

// A hint for the time that loading takes: a picture, a few words, or both.
class LoadingTipsElement : public BaseUiElement {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  bool hasImage = false;

 protected:
  void onCreated() override;

 private:
  rt::Ref<rt::DisplayObject> _tipBackground;
  rt::Ref<rt::Container> _tips, _tipTextContainer;
  rt::Ref<rt::TextField> _tipText;
};

}  // namespace match
