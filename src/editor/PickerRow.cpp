#include "editor/PickerRow.h"

#include <algorithm>

#include "editor/ToolPalette.h"
#include "runtime/controls/CheckBox.h"
#include "runtime/controls/Label.h"
#include "runtime/controls/Plain.h"
#include "ui/workbench/FlowLayout.h"
#include "ui/workbench/PickerList.h"

namespace match {
namespace {

rt::Value labelsOf(const std::vector<ToolPickers::Item>& items) {
  rt::Value::List labels;
  for (const ToolPickers::Item& item : items) labels.emplace_back(item.label);
  return labels;
}

}  // namespace

PickerRow::PickerRow(ToolPickers& pickers, std::vector<ToolPickers::Item> tools)
    : rt::LayoutGroup(rt::make<FlowLayout>()), _pickers(pickers), _tools(std::move(tools)) {
  refresh();
}

void PickerRow::refresh() {
  _isRefreshing = true;
  removeChildren(0, -1, true);
  const auto chosen = std::find_if(_tools.begin(), _tools.end(), [this](const ToolPickers::Item& each) {
    return each.value.text() == _pickers.tool();
  });
  const auto tool = rt::make<rt::TextButton>(chosen == _tools.end() ? "-" : chosen->label);
  tool->setName("tool");
  tool->setColors(rt::plain::chosen, rt::plain::ink);
  tool->on("triggered", *this, [this, tool = tool.get()](rt::Event&) {
    ToolPalette::open(_tools, *tool, [self = rt::Weak<PickerRow>(this)](const std::string& type) {
      if (!self) return;
      self->_pickers.selectTool(type);
      self->onPicked();
    });
  });
  addChild(tool);
  for (const ToolPickers::Picker& picker : _pickers.pickers())
    picker.isTicked ? addTicks(picker) : addPicker(picker);
  _isRefreshing = false;
}

void PickerRow::onPicked() {
  const rt::Ref<PickerRow> keep(this);
  refresh();
  dispatchEventWith("change");
}

void PickerRow::addPicker(const ToolPickers::Picker& picker) {
  const auto list = rt::make<PickerList>(labelsOf(picker.items));
  list->setName(picker.name);
  list->setSelectedIndex(static_cast<int>(picker.selected));
  list->on("change", *this, [this, name = picker.name, list = list.get()](rt::Event&) {
    if (_isRefreshing || list->selectedIndex() < 0) return;
    _pickers.select(name, static_cast<size_t>(list->selectedIndex()));
    onPicked();
  });
  addChild(rt::make<rt::Label>(picker.name));
  addChild(list);
}

void PickerRow::addTicks(const ToolPickers::Picker& picker) {
  for (size_t i = 0; i < picker.items.size(); ++i) {
    const auto box = rt::make<rt::CheckBox>(picker.items[i].label, _pickers.isTicked(picker, i));
    box->setName(picker.items[i].label);
    box->on("change", *this, [this, name = picker.name, i, box = box.get()](rt::Event&) {
      _pickers.tick(name, i, box->isSelected());
      onPicked();
    });
    addChild(box);
  }
}

}  // namespace match
