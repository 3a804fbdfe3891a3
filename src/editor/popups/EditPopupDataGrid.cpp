/*
 * Shows a list of records as rows of buttons and keeps its own copy of them. A press on "+", "-"
 * or an edited row changes _rows and then calls tell(), which builds the buttons anew and sends
 * the changed rows to listeners. Buttons remember row numbers, so they have to be rebuilt after
 * each change.
 */
#include "editor/popups/EditPopupDataGrid.h"

#include <algorithm>

#include "runtime/controls/TextButton.h"
#include "ui/workbench/Callout.h"
#include "ui/workbench/FlowLayout.h"

namespace match {

EditPopupDataGrid::EditPopupDataGrid(Settings settings)
    : rt::LayoutGroup(rt::make<FlowLayout>()), _settings(std::move(settings)) {
  // A long list goes on in the next line.
  constexpr double WIDTH = 760;
  setWidth(WIDTH);
  reload();
}

void EditPopupDataGrid::setData(const rt::Value& rows) {
  // Anything but a list, such as a missing field, becomes an empty list. No "change" is sent, so
  // an owner that fills the grid doesn't hear its own data back.
  _rows = rows.isList() ? rows.clone() : rt::Value::list();
  reload();
}

void EditPopupDataGrid::tell() {
  reload();
  dispatchEventWith("change", false, data());
}

std::string EditPopupDataGrid::getButtonLabel(const rt::Value& row) const {
  if (_settings.labelFunction) return _settings.labelFunction(row);
  return row["type"].text().empty() ? "edit" : row["type"].text();
}

void EditPopupDataGrid::reload() {
  removeChildren(0, -1, true);
  const auto button = [this](const std::string& text, const std::string& name,
                             std::function<void(rt::Event&)> press) {
    const auto made = rt::make<rt::TextButton>(text);
    made->setName(name);
    made->on("triggered", *this, [this, press = std::move(press)](rt::Event& event) {
      // A press can end in "change", and a listener may then let go of the grid. This holds it
      // until the press is done.
      const rt::Ref<EditPopupDataGrid> keep(this);
      press(event);
    });
    addChild(made);
  };
  button("+", "addRow", [this](rt::Event& event) { onAddButton(event); });
  for (size_t i = 0; i < _rows.size(); ++i) {
    // A queue is shown from its end: with three rows the buttons stand for rows 2, 1 and 0.
    const size_t row = _settings.isQueue ? _rows.size() - 1 - i : i;
    button("-", "removeRow", [this, row](rt::Event&) {
      _rows.removeAt(row);
      tell();
    });
    const std::string label = getButtonLabel(_rows[row]);
    button(label, label, [this, row](rt::Event&) {
      if (!_settings.edit) return;
      _settings.edit(_rows[row].clone(),
                     [self = rt::Weak<EditPopupDataGrid>(this), row](const rt::Value& edited) {
                       if (!self) return;
                       self->_rows.set(row, edited);
                       self->tell();
                     });
    });
  }
}

void EditPopupDataGrid::onAddButton(rt::Event& event) {
  std::vector<std::pair<std::string, std::string>> names;
  for (const auto& [name, row] : _settings.dataTemplate.members())
    names.emplace_back(_settings.nameFunction ? _settings.nameFunction(name) : name, name);
  // Sorted by what is shown. The pairs keep each label with its template name, so the picked index
  // finds the right entry.
  std::sort(names.begin(), names.end());
  std::vector<std::string> shown;
  for (const auto& [label, name] : names) shown.push_back(label);
  Callout::pick(shown, *static_cast<rt::DisplayObject*>(event.currentTarget()), [this, names](int index) {
    const rt::Value row = _settings.dataTemplate[names[static_cast<size_t>(index)].second].clone();
    if (_settings.isQueue) {
      rt::Value::List rows = _rows.items();
      // New pieces go to the front of the stored queue, which is the end of what is shown: c added
      // to [a, b] gives [c, a, b], seen as b, a, c.
      rows.insert(rows.begin(), row);
      _rows = rt::Value(std::move(rows));
    } else {
      _rows.push(row);
    }
    tell();
  });
}

}  // namespace match
