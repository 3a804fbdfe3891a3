/*
 * Builds rows of controls from descriptions and keeps them in step with the data behind them.
 * `setRows` makes the controls, and each field with a `get` leaves a function in `_shown` that
 * brings its control up to date. When the user changes something, the field's `set` runs first,
 * then `refresh` reads every `get` again, and then "change" is sent. While refreshing,
 * `_isRefreshing` keeps the controls' own events from being taken for input.
 */
#include "ui/workbench/FieldTable.h"

#include <algorithm>

#include "runtime/controls/CheckBox.h"
#include "runtime/controls/Label.h"
#include "runtime/controls/Plain.h"
#include "runtime/controls/TextInput.h"
#include "runtime/core/Numbers.h"
#include "ui/workbench/FlowLayout.h"
#include "ui/workbench/PickerList.h"

namespace match {
namespace {

constexpr double BETWEEN = 10, INPUT_WIDTH = 160, LINES_WIDTH = 440;

// "Max moves" becomes "Max_moves".
std::string nameFor(std::string label) {
  std::replace(label.begin(), label.end(), ' ', '_');
  return label;
}

// An absent value is shown as an empty text.
std::string shownText(const rt::Value& value) {
  return value.isNone() ? std::string() : rt::toText(value);
}

// They stay together where a row goes on in the next line.
rt::Ref<rt::DisplayObject> labelled(const std::string& label, const rt::Ref<rt::DisplayObject>& control) {
  const auto layout = rt::make<rt::HorizontalLayout>();
  layout->setGap(BETWEEN);
  layout->setVerticalAlign(rt::Align::centre);
  const auto pair = rt::make<rt::LayoutGroup>(layout);
  pair->addChild(rt::make<rt::Label>(label));
  pair->addChild(control);
  return pair;
}

}  // namespace

TableField::Get TableField::from(const rt::Value& record, std::string key) {
  // Reads the member on each call, so the table sees later changes to the record.
  return [record, key = std::move(key)] { return record[key]; };
}

TableField::Set TableField::into(const rt::Value& record, std::string key) {
  // A plain capture of a const reference would be const too; this one, with `mutable`, can be
  // written to.
  return [record = rt::Value(record), key = std::move(key)](const rt::Value& value) mutable {
    record.set(key, value);
  };
}

// A press travels as a `set` that ignores its value, so the table refreshes after it as after any
// change.
TableField TableField::button(std::string label, Press pressed) {
  return {
      Kind::BUTTON, std::move(label), {}, [pressed = std::move(pressed)](const rt::Value&) { pressed(); }};
}

TableField TableField::button(Get label, Press pressed) {
  // The label is asked for once here, because the control's name is made from it. That name stays
  // when the label changes later.
  TableField field = button(rt::toText(label()), std::move(pressed));
  field.get = std::move(label);
  return field;
}

const rt::Class& FieldTable::type() {
  static const rt::Class& type = rt::Class::define<FieldTable>("match.FieldTable", LayoutGroup::type());
  return type;
}
RT_CLASS(FieldTable)

FieldTable::FieldTable(const Rows& rows) {
  const auto layout = rt::make<rt::VerticalLayout>();
  layout->setGap(BETWEEN);
  layout->setHorizontalAlign(rt::Align::justify);
  setLayout(layout);
  setRows(rows);
}

void FieldTable::setRows(const Rows& rows) {
  removeChildren(0, -1, true);
  // These functions hold plain pointers to the controls just removed, so they have to go before
  // the next refresh.
  _shown.clear();
  for (const Row& row : rows) {
    const auto line = rt::make<rt::LayoutGroup>(rt::make<FlowLayout>(BETWEEN));
    for (const TableField& field : row) {
      // Relies on the order of `Kind`: everything after BUTTON gets a label beside it, except the
      // switch, which has its own. Notes and buttons show the label themselves.
      const bool hasLabel = field.kind > TableField::Kind::BUTTON && field.kind != TableField::Kind::SWITCH;
      const rt::Ref<rt::DisplayObject> control = controlFor(field);
      line->addChild(hasLabel && !field.label.empty() ? labelled(field.label, control) : control);
    }
    addChild(line);
  }
  // The new rows need the width that was set for the former ones. The refresh then fills in the
  // values, once all controls are there.
  setLabelWidth(_labelWidth);
  refresh();
}

void FieldTable::setLabelWidth(double width) {
  _labelWidth = width;
  if (width <= 0) return;
  for (int i = 0; i < childCount(); ++i) {
    const auto* line = static_cast<const rt::Container*>(childAt(i));
    // Its label is beside the control, unless the row begins with a note.
    auto* first = line->childCount() > 0 ? line->childAt(0) : nullptr;
    if (const auto* pair = dynamic_cast<const rt::LayoutGroup*>(first)) first = pair->childAt(0);
    auto* label = dynamic_cast<rt::Label*>(first);
    // A note alone in its row keeps its width, as nothing follows it that should line up.
    if (label && (first != line->childAt(0) || line->childCount() > 1)) label->setWidth(width);
  }
}

rt::Ref<rt::DisplayObject> FieldTable::controlFor(const TableField& field) {
  rt::Ref<rt::DisplayObject> control =
      field.kind == TableField::Kind::OTHER ? field.control : inputFor(field);
  // A control handed in from outside keeps the name it already has.
  if (control->name().empty()) control->setName(nameFor(field.label));
  return control;
}

rt::Ref<rt::DisplayObject> FieldTable::inputFor(const TableField& field) {
  const auto tell = [this, set = field.set](const rt::Value& value) {
    // Showing a value can make a control send its event; passing that on would write the value
    // back and refresh again from within a refresh.
    if (_isRefreshing) return;
    // `set` may take the table off the stage or let go of it. This reference keeps it alive until
    // the check below.
    const rt::Ref<FieldTable> keep(this);
    if (set) set(value);
    if (!isDisposed()) onChanged();
  };
  const auto follow = [this, &field](auto show) {
    // Copies `get`, because `field` belongs to the caller's rows and these may be gone at the next
    // refresh.
    if (field.get) _shown.push_back([get = field.get, show = std::move(show)] { show(get()); });
  };
  switch (field.kind) {
    case TableField::Kind::BUTTON: {
      const auto button = rt::make<rt::TextButton>(field.label);
      // A press has no value, so `set` gets an empty one.
      button->on("triggered", *this, [tell](rt::Event&) { tell({}); });
      follow([button = button.get()](const rt::Value& value) {
        // Without a label it isn't seen.
        button->setVisible(!value.text().empty());
        if (button->isVisible()) button->setText(value.text());
      });
      return button;
    }
    case TableField::Kind::SWITCH: {
      const auto box = rt::make<rt::CheckBox>(field.label);
      // The box has changed already when this runs, so the new state is passed on.
      box->on("change", *this, [tell, box = box.get()](rt::Event&) { tell(box->isSelected()); });
      follow([box = box.get()](const rt::Value& value) { box->setSelected(bool(value)); });
      return box;
    }
    case TableField::Kind::CHOICE: {
      const auto picker = rt::make<PickerList>(field.records);
      picker->on("change", *this,
                 [tell, picker = picker.get()](rt::Event&) { tell(picker->selectedItem()); });
      follow([picker = picker.get()](const rt::Value& value) { picker->setSelectedItem(value); });
      return picker;
    }
    case TableField::Kind::TEXT:
    case TableField::Kind::LINES:
    case TableField::Kind::NUMBER: {
      const auto input = rt::make<rt::TextInput>();
      const bool isNumber = field.kind == TableField::Kind::NUMBER;
      input->setMultiline(field.kind == TableField::Kind::LINES);
      input->setWidth(field.kind == TableField::Kind::LINES ? LINES_WIDTH : INPUT_WIDTH);
      // What stands in it is read more often than typed. Beyond a line's width the text moves in its window.
      if (field.kind != TableField::Kind::LINES)
        input->on("change", *this, [input = input.get()](rt::Event&) {
          // The input grows with its text from 160 up to 440.
          input->setWidth(
              std::clamp(input->field().width() + 3 * rt::plain::padding, INPUT_WIDTH, LINES_WIDTH));
        });
      // Told on every loss of focus, even if the text is the same, and not with each key, so
      // half-typed numbers never reach `set`.
      input->on("focusOut", *this, [tell, isNumber, input = input.get()](rt::Event&) {
        const std::string& text = input->text();
        tell(isNumber ? rt::Value(rt::leadingNumber(text).value_or(0)) : rt::Value(text));
      });
      follow([input = input.get()](const rt::Value& value) {
        // Another field's change refreshes all inputs, and must not overwrite what is being typed
        // in this one.
        if (!input->hasFocus()) input->setText(shownText(value));
      });
      return input;
    }
    // Notes come here; OTHER doesn't, as `controlFor` has dealt with it.
    default: {
      const auto label = rt::make<rt::Label>(field.label);
      follow([label = label.get()](const rt::Value& value) { label->setText(shownText(value)); });
      return label;
    }
  }
}

void FieldTable::onChanged() {
  // Refreshed before the event, so that listeners find the table up to date.
  refresh();
  dispatchEventWith("change");
}

void FieldTable::refresh() {
  _isRefreshing = true;
  for (const auto& show : _shown) show();
  _isRefreshing = false;
  // Buttons don't tell when their labels make them wider.
  for (int i = 0; i < childCount(); ++i) static_cast<rt::LayoutGroup*>(childAt(i))->invalidate("layout");
}

}  // namespace match
