/*
 * Edits a copy of one record through a form and hands the result to a callback. Each field becomes
 * a row that reads the copy when shown and writes to it when changed; a list becomes a grid, whose
 * rows open in further popups of this kind. Such a popup answers its grid, the grid's "change"
 * updates the record around it, and so edits travel outwards one level at a time.
 */
#include "editor/popups/EditDataPopup.h"

#include <algorithm>

#include "editor/EditTemplate.h"
#include "runtime/core/Json.h"
#include "runtime/core/Numbers.h"

namespace match {
namespace {

// One of the boosters that a level gives for free.
bool isBooster(const rt::Value& record) {
  return editTemplate()["boosters"].has(record["type"].text()) && record.has("amount");
}

}  // namespace

void EditDataPopup::open(const rt::Value& record, EditPopupDataGrid::Done done) {
  rt::make<EditDataPopup>(record, std::move(done))->add();
}

EditDataPopup::EditDataPopup(const rt::Value& record, EditPopupDataGrid::Done done)
    : _record(record.clone()), _done(std::move(done)) {
  constexpr double LABELS = 270;
  FieldTable::Rows rows;
  for (const std::string& name : fieldNames()) rows.push_back({fieldFor(name)});
  setRows(rows, LABELS);
}

std::vector<std::string> EditDataPopup::fieldNames() const {
  std::vector<std::string> names;
  if (_record["type"].text() == "caterpillar") {
    for (const rt::Value& name : editTemplate()["Caterpillar_sorted"].items()) {
      // A caterpillar's rows follow the template's order. A field that the template doesn't name
      // gets no row, but stays in the record and is handed on with it.
      if (_record.has(name.text())) names.push_back(name.text());
    }
    return names;
  }
  for (const auto& [name, value] : _record.members()) names.push_back(name);
  std::sort(names.begin(), names.end());
  return names;
}

TableField EditDataPopup::fieldFor(const std::string& name) {
  if (_record[name].isList()) return listFor(name);
  if (name == "type" && isBooster(_record)) {
    rt::Value boosters = rt::Value::list();
    for (const auto& [key, booster] : editTemplate()["boosters"].members()) boosters.push(booster);
    return TableField::choice(name, boosters, TableField::from(_record, name),
                              TableField::into(_record, name));
  }
  // Text is shown bare and other values as JSON, so the number 3 reads 3 and an object keeps its
  // braces.
  const auto shown = [this, name] {
    const rt::Value& value = _record[name];
    return value.isNone() || value.isText() ? value : rt::Value(rt::writeJson(value));
  };
  return TableField::text(name, shown, [this, name](const rt::Value& text) {
    // An emptied input stores a value of none, not an empty text.
    _record.set(name, text.text().empty() ? rt::Value() : rt::readLoosely(text.text()));
  });
}

TableField EditDataPopup::listFor(const std::string& name) {
  EditPopupDataGrid::Settings settings{
      .dataTemplate = rt::Value::object({{"default", rt::Value::object({{"default", 0}})}}), .edit = open};
  if (name == "boosters") {
    settings.dataTemplate = rt::Value::object(
        {{"booster", rt::Value::object({{"type", "single_block_breaker"}, {"amount", 1}})}});
    settings.labelFunction = [](const rt::Value& row) {
      return row["type"].text() + ":" + rt::toText(row["amount"]);
    };
  }
  const auto list = rt::make<EditPopupDataGrid>(std::move(settings));
  list->setData(_record[name]);
  // The grid changes a copy of its own, so without this its edits would never reach the record.
  list->on("change", *this, [this, name](rt::Event& event) { _record.set(name, event.data()); });
  return TableField::other(name, list);
}

void EditDataPopup::accept() {
  // The popup may lose its last owner in remove(), while _done and _record are still needed after
  // it.
  const rt::Ref<EditDataPopup> keep(this);
  remove();
  _done(_record.clone());
}

}  // namespace match
