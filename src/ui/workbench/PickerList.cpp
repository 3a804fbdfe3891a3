#include "ui/workbench/PickerList.h"

#include <algorithm>

#include "runtime/controls/Plain.h"
#include "runtime/core/Numbers.h"
#include "ui/workbench/Callout.h"

namespace match {

const rt::Class& PickerList::type() {
  static const rt::Class& type =
      rt::Class::define<PickerList>("match.PickerList", TextButton::type())
          .property<&PickerList::selectedIndex, &PickerList::setSelectedIndex>("selectedIndex");
  return type;
}
RT_CLASS(PickerList)

PickerList::PickerList(rt::Value data) {
  setColors(rt::plain::chosen, rt::plain::ink);
  setWidth(WIDTH);
  setData(std::move(data));
}

void PickerList::setData(rt::Value data) {
  _data = data.isList() ? std::move(data) : rt::Value::list();
  const int first = _data.size() > 0 ? 0 : -1;
  refresh();
  setSelectedIndex(first);
}

void PickerList::setLabelOf(rt::List::LabelOf labelOf) {
  _labelOf = std::move(labelOf);
  refresh();
}

void PickerList::setPrompt(std::string prompt) {
  _prompt = std::move(prompt);
  refresh();
}

std::string PickerList::labelOf(const rt::Value& record) const {
  return _labelOf ? _labelOf(record) : rt::toText(record);
}

void PickerList::refresh() {
  const rt::Value& item = selectedItem();
  setText(item.isAbsent() ? _prompt : labelOf(item));
}

void PickerList::setSelectedIndex(int index) {
  if (index < 0 || index >= static_cast<int>(_data.size())) index = -1;
  if (_selected == index) return;
  _selected = index;
  refresh();
  dispatchEventWith("change");
}

const rt::Value& PickerList::selectedItem() const {
  return _data[_selected < 0 ? _data.size() : static_cast<size_t>(_selected)];
}

void PickerList::setSelectedItem(const rt::Value& item) {
  const auto found = std::find(_data.items().begin(), _data.items().end(), item);
  setSelectedIndex(found == _data.items().end() ? -1 : static_cast<int>(found - _data.items().begin()));
}

void PickerList::trigger() {
  std::vector<std::string> names;
  for (const rt::Value& each : _data.items()) names.push_back(labelOf(each));
  const rt::Weak<PickerList> self(this);
  Callout::pick(
      names, *this,
      [self](int index) {
        if (self) self->setSelectedIndex(index);
      },
      _selected);
  TextButton::trigger();
}

}  // namespace match
