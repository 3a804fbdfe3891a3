#pragma once

#include "runtime/controls/Button.h"

namespace rt {

// A box with a tick that each press sets or takes away, and a text beside it. Sends "change" whenever it is
// ticked or not, by whomever.
class CheckBox : public Button {
 public:
  explicit CheckBox(std::string text = {}, bool isSelected = false);
  static const Class& type();
  const Class& classInfo() const override { return type(); }

  bool isSelected() const { return _isSelected; }
  void setSelected(bool selected);

 protected:
  void trigger() override;

 private:
  Ref<Container> _tick;
  bool _isSelected;
};

}  // namespace rt
