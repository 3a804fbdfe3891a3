#include "editor/popups/DataGrid.h"

#include <algorithm>
#include <set>

#include "runtime/controls/Plain.h"
#include "runtime/controls/TextInput.h"
#include "runtime/core/Json.h"
#include "runtime/core/Numbers.h"
#include "runtime/text/TextField.h"
#include "ui/workbench/Callout.h"
#include "ui/workbench/PickerList.h"

namespace match {
namespace {

constexpr double CELL_GAP = 6, BUTTON = rt::plain::height;

std::string textOf(const rt::Value& value) {
  return value.isNone() ? "" : value.isText() ? value.text() : rt::writeJson(value);
}

}  // namespace

DataGrid::DataGrid(Settings settings) : _settings(std::move(settings)) {
  reloadData();
}

void DataGrid::setData(const rt::Value& rows) {
  _rows = rows.isList() ? rows.clone() : rt::Value::list();
  reloadData();
}

std::vector<std::string> DataGrid::getSortedKeys() const {
  std::set<std::string> names;
  for (const rt::Value& row : _rows.items()) {
    for (const auto& [name, value] : row.members()) names.insert(name);
  }
  if (_settings.fixedList.empty()) return {names.begin(), names.end()};
  std::vector<std::string> fixed;
  std::copy_if(_settings.fixedList.begin(), _settings.fixedList.end(), std::back_inserter(fixed),
               [&](const std::string& name) { return names.count(name) > 0; });
  return fixed;
}

// Long names are read whole, longer lists are not.
double DataGrid::widthOf(const std::string& column) const {
  constexpr size_t LONGEST = 24;
  constexpr double LETTER = 16, FRAME = 40;
  size_t letters = 0;
  for (const rt::Value& row : _rows.items())
    letters = std::max(letters, std::min(textOf(row[column]).size(), LONGEST));
  return std::max(_settings.columnWidth, static_cast<double>(letters) * LETTER + FRAME);
}

// The first column and line hold the buttons and the columns' names.
void DataGrid::reloadData() {
  removeChildren(0, -1, true);
  const std::vector<std::string> columns = getSortedKeys();
  std::vector<double> lefts = {0, BUTTON + CELL_GAP};
  for (const std::string& column : columns) lefts.push_back(lefts.back() + widthOf(column));
  const auto place = [&](const rt::Ref<rt::DisplayObject>& cell, size_t column, size_t line) {
    cell->setPosition(lefts[column], static_cast<double>(line) * (BUTTON + CELL_GAP));
    addChild(cell);
  };
  const auto add = rt::make<rt::TextButton>("+");
  add->setName("addRow");
  add->on<&DataGrid::onAddButton>("triggered", *this);
  place(add, 0, 0);
  for (size_t i = 0; i < columns.size(); ++i) {
    std::string words = columns[i];
    std::replace(words.begin(), words.end(), '_', ' ');
    const auto name = rt::make<rt::TextField>(lefts[i + 2] - lefts[i + 1] - CELL_GAP, BUTTON, words,
                                              std::string(), 24, rt::plain::ink);
    name->setAutoScale(true);
    name->setHAlign("left");
    place(name, i + 1, 0);
  }
  for (size_t row = 0; row < _rows.size(); ++row) {
    const auto remove = rt::make<rt::TextButton>("-");
    remove->setName("removeRow");
    remove->on("triggered", *this, [this, row](rt::Event&) {
      const rt::Ref<DataGrid> keep(this);
      _rows.removeAt(row);
      reloadData();
    });
    place(remove, 0, row + 1);
    for (size_t i = 0; i < columns.size(); ++i) {
      if (hasCell(_rows[row], columns[i]))
        place(cellFor(row, columns[i], lefts[i + 2] - lefts[i + 1] - CELL_GAP), i + 1, row + 1);
    }
  }
  onRowsChanged();
}

rt::Ref<rt::DisplayObject> DataGrid::cellFor(size_t row, const std::string& column, double width) {
  const rt::Value& value = _rows[row][column];
  const rt::Value& options = _settings.optionsTemplate[column];
  if (options.size() > 0) {
    const auto picker = rt::make<PickerList>(options);
    picker->setSelectedItem(value);
    picker->setWidth(width);
    picker->on("change", *this, [this, row, column, picker = picker.get()](rt::Event&) {
      store(row, column, picker->selectedItem());
    });
    return picker;
  }
  const auto input = rt::make<rt::TextInput>(textOf(value));
  input->setName(column + "_" + std::to_string(row));
  input->setWidth(width);
  input->on("focusOut", *this, [this, row, column, input = input.get()](rt::Event&) {
    const std::string& text = input->text();
    // A text that looks like a number stays one when nobody touches it.
    if (text != textOf(_rows[row][column]))
      store(row, column, text.empty() ? rt::Value() : rt::readLoosely(text));
  });
  return input;
}

// The cells stay as they are: the next one has the focus by now.
void DataGrid::store(size_t row, const std::string& column, const rt::Value& value) {
  rt::Value record = _rows[row];
  record.set(column, value);
  onRowsChanged();
}

void DataGrid::onAddButton(rt::Event& event) {
  std::vector<std::string> names;
  for (const auto& [name, row] : _settings.dataTemplate.members()) names.push_back(name);
  std::sort(names.begin(), names.end());
  Callout::pick(names, *static_cast<rt::DisplayObject*>(event.currentTarget()), [this, names](int index) {
    _rows.push(_settings.dataTemplate[names[static_cast<size_t>(index)]].clone());
    reloadData();
  });
}

}  // namespace match
