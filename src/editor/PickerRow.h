#pragma once

#include "editor/ToolPickers.h"
#include "runtime/controls/LayoutGroup.h"

namespace match {

// Shows a tool, and below each other the lists of what can be chosen about it. Sends "change" when something
// else is chosen.
class PickerRow : public rt::LayoutGroup {
 public:
  // `tools` are those on offer.
  PickerRow(ToolPickers& pickers, std::vector<ToolPickers::Item> tools);

  // After somebody else has changed the pickers.
  void refresh();

 private:
  void addPicker(const ToolPickers::Picker& picker);
  void addTicks(const ToolPickers::Picker& picker);
  void onPicked();

  ToolPickers& _pickers;
  const std::vector<ToolPickers::Item> _tools;
  bool _isRefreshing = false;
};

}  // namespace match
