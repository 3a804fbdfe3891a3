#pragma once

#include "features/level/popups/LevelPopupElement.h"
#include "runtime/controls/Button.h"

namespace match {

// A lost level: why, in kind words, the goals that it still had, and a large button for another try.
class LevelFailedElement : public LevelPopupElement {
 public:
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void init(bool refresh = false) override;

 protected:
  virtual std::string_view treeLayout() const { return "LevelFailedPopUpLayout"; }

 private:
  rt::Ref<rt::TextField> _Title, _BodyText, _FailButtonText;
  rt::Ref<rt::Container> _goals;
  rt::Ref<rt::Button> _levelFailedButton;
};

}  // namespace match
