#pragma once

#include <functional>
#include <string>
#include <vector>

#include "runtime/controls/LayoutGroup.h"

namespace match {

// Something to read, to press or to change in a FieldTable: a label and a control. What is shown comes from
// `get`, at first and after every change in the table; without one it stays as somebody left it. `set` hears
// of a text when the input loses the focus.
struct TableField {
  using Get = std::function<rt::Value()>;
  using Set = std::function<void(const rt::Value& value)>;
  using Press = std::function<void()>;
  // For a member of a record, which all who hold it share.
  static Get from(const rt::Value& record, std::string key);
  static Set into(const rt::Value& record, std::string key);

  enum class Kind : uint8_t { NOTE, BUTTON, TEXT, LINES, NUMBER, SWITCH, CHOICE, OTHER };

  static TableField note(std::string text) { return {Kind::NOTE, std::move(text)}; }
  // A note that follows what it tells of.
  static TableField note(Get text) { return {Kind::NOTE, {}, std::move(text)}; }
  static TableField button(std::string label, Press pressed);
  // Its label says how things stand.
  static TableField button(Get label, Press pressed);
  static TableField text(std::string label, Get get, Set set) {
    return {Kind::TEXT, std::move(label), std::move(get), std::move(set)};
  }
  // Of several lines.
  static TableField lines(std::string label, Get get, Set set) {
    return {Kind::LINES, std::move(label), std::move(get), std::move(set)};
  }
  // Whatever the typed text begins with counts, "12abc" as 12 and "abc" as 0.
  static TableField number(std::string label, Get get, Set set) {
    return {Kind::NUMBER, std::move(label), std::move(get), std::move(set)};
  }
  static TableField toggle(std::string label, Get get, Set set) {
    return {Kind::SWITCH, std::move(label), std::move(get), std::move(set)};
  }
  // One record of a list.
  static TableField choice(std::string label, rt::Value records, Get get, Set set) {
    return {Kind::CHOICE, std::move(label), std::move(get), std::move(set), std::move(records)};
  }
  static TableField other(std::string label, rt::Ref<rt::DisplayObject> control) {
    return {Kind::OTHER, std::move(label), {}, {}, {}, std::move(control)};
  }

  Kind kind = Kind::NOTE;
  std::string label;
  Get get = {};
  Set set = {};
  rt::Value records = {};
  rt::Ref<rt::DisplayObject> control = {};
};

// Rows of fields, one below the other; a row that is too long goes on in the next line. Controls are named
// after their labels, with "_" for each blank. Sends "change" after every change.
//
//   table->setRows({{TableField::number("Moves", TableField::from(level, "limit"),
//                                       TableField::into(level, "limit"))},
//                   {TableField::button("Undo", [this] { undo(); }),
//                    TableField::button("Save", [this] { save(); })}});
class FieldTable : public rt::LayoutGroup {
 public:
  using Row = std::vector<TableField>;
  using Rows = std::vector<Row>;

  explicit FieldTable(const Rows& rows = {});
  static const rt::Class& type();
  const rt::Class& classInfo() const override { return type(); }

  void setRows(const Rows& rows);
  // The first label of every row is so wide, so that what follows stands in one column.
  void setLabelWidth(double width);
  // Shows what `get` says now.
  void refresh();

 private:
  rt::Ref<rt::DisplayObject> controlFor(const TableField& field);
  rt::Ref<rt::DisplayObject> inputFor(const TableField& field);
  void onChanged();

  double _labelWidth = 0;
  std::vector<std::function<void()>> _shown;
  bool _isRefreshing = false;
};

}  // namespace match
